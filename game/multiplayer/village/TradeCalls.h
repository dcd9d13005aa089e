// The sign over a player who offers something, and what traders tell each other.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

class TradeCalls : public Component {
public:
    Ref<Node> tradeWindow;

    void OpenCloseListing(int functionType, int viewID);  // 1 shows the sign, 0 takes it away
    // To the one who is invited: by the object of either.
    void InitiateTradeWithPlayer(int inviterGender, int inviterID, int viewID, std::string inviterName);
    void PartyMessage(std::string text);
    void OnInitiateTradeClick();
};
