// The panel with what can be done with another player in the village. It opens beside the tapped character.
#pragma once
#include "game/core/records/ViewedPlayer.h"
#include "game/social/friends/Friend.h"
#include "game/ui/ActiveScreen.h"

namespace engine {
struct RoomPlayer;
class JsonValue;
}  // namespace engine

class LobbyPlayerScreen : public ActiveScreen {
public:
    Ref<Node> background, dontGuildImage;
    Ref<Text> playerInfoLabel, friendTextLabel, partyTextLabel, guildTextLabel, tradeTextlabel, blockTextlabel;
    Ref<Button> friendButton, partyButton, guildButton, tradeButton, blockButton;

    int viewID = 0, playerID = 0, playerGender = 0, playerLevel = 0;
    std::string playerName, playerPower;

    void InitializePlayerValues(int ViewID, int PlayerID, int PlayerGender, const std::string& PlayerName, int isFriend,
                                int isInParty, int isInGuild, int level, const std::string& power);

    void OnInviteToPartyClick();
    void OnAddFriendButtonClick();
    void OnSendPMButtonClick();
    void OnViewInfoButtonClick();
    static void ViewInfo(OtherCharacter who);  // shows what another player wears, and his companions
    static void ShowInvitationSent(const std::string& name);
    void OnViewCompanionsButtonClick();
    void OnViewRankButtonClick();
    void OnInviteToGuildButtonClick();
    void OnViewItemsForTradeButtonClick();
    void OnBlockButtonClick();
    void OnCloseButtonClick();

private:
    void UpdateButtonsFromRoom();
    void PlaceBesidePlayer();
    void CloseAfterInviting(bool isSent);  // if it was not sent, the player reads so
    const RoomPlayer* Player() const;
    Friend AsFriend() const;
    OtherCharacter Who() const;
};
