// The sign over a player who offers something, and what traders tell each other.
#pragma once
#include "engine/core/Shared.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

struct PetItem;

class TradeCalls : public Component {
public:
    Ref<Node> tradeWindow, tradeOptions;

    static void Invite(const std::string& name);          // who is here; the event server asks him
    void SendTradeActivity(std::string words);            // an announcement, with the sign over it
    void OpenCloseListing(int functionType, int viewID);  // 1 shows the sign, 0 takes both away
    // To the one who is invited: by the object of either.
    void InitiateTradeWithPlayer(int inviterGender, int inviterID, int viewID, std::string inviterName);
    void PartyMessage(std::string text);
    void OnOpenTradeOptions();  // of another player's sign
    void OnCloseTradeOptions();
    void OnSendPMClick();
    void OnInitiateTradeClick();

    // From the partner of a trade: 0 offers a companion, 1 takes it back. The trade's panel lends its places while it
    // is open, free ones being empty.
    static inline List<Shared<PetItem>>* offered = nullptr;
    void ReceiveAddCompanionData(std::vector<std::string> companionData, int functionType);
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void KeepSignTappable();
    std::string announcer;  // whose announcement is on the list
    std::size_t place = 0;  // where the sign hangs
    double secondsUntilSignCheck = 0;
};
