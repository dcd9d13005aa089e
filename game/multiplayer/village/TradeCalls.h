// The sign over a player who offers something for sale, and the calls between players who trade.
#pragma once
#include "engine/core/Shared.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

struct PetItem;

class TradeCalls : public Component {
public:
    Ref<Node> tradeWindow, tradeOptions;

    static void Invite(const std::string& name);          // invites a player of this room, through the event server
    void SendTradeActivity(std::string words);            // lists the owner's announcement, and shows the sign
    void OpenCloseListing(int functionType, int viewID);  // 1 shows the sign, 0 removes sign and announcement
    // Calls between the inviting and the invited player. They are sent through the character of one of the two.
    void InitiateTradeWithPlayer(int inviterGender, int inviterID, int viewID, std::string inviterName);
    void PartyMessage(std::string text);
    void OnOpenTradeOptions();  // the player has tapped another player's sign
    void OnCloseTradeOptions();
    void OnSendPMClick();
    void OnInitiateTradeClick();

    // Slots for the companions that the partner of a trade offers; a free slot is null. No panel sets `offered` yet,
    // and without it such companions are ignored.
    static inline List<Shared<PetItem>>* offered = nullptr;
    // `functionType` 0 adds the companion to the slots, 1 removes it.
    void ReceiveAddCompanionData(std::vector<std::string> companionData, int functionType);
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void MoveSignToFreePlace();
    void MoveSignTo(std::size_t place);
    bool IsSignFree() const;
    bool IsSignAtOtherName() const;
    std::string announcerName;  // the player whose announcement is listed
    std::size_t signPlace = 0;  // which of the possible places the sign has
    double secondsUntilSignCheck = 0;
};
