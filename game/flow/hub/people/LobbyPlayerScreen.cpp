#include "game/flow/hub/people/LobbyPlayerScreen.h"

#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Controls.h"
#include "game/core/records/ChatLink.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Party.h"
#include "game/core/text/Localization.h"
#include "game/economy/trade/DirectTrade.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/social/friends/renewFriend.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(LobbyPlayerScreen, ActiveScreen, background, dontGuildImage, playerInfoLabel, friendTextLabel, partyTextLabel,
       guildTextLabel, tradeTextlabel, blockTextlabel, friendButton, partyButton, guildButton, tradeButton, blockButton)
CALLS(LobbyPlayerScreen, OnInviteToPartyClick, OnAddFriendButtonClick, OnSendPMButtonClick, OnViewInfoButtonClick,
      OnViewCompanionsButtonClick, OnViewRankButtonClick, OnInviteToGuildButtonClick, OnViewItemsForTradeButtonClick,
      OnBlockButtonClick, OnCloseButtonClick)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static Ref<LobbyHUDScreen> Hud() { return Manager().Open<LobbyHUDScreen>("LobbyHUDPanel"); }
static void PlayTapSound() { SoundManager::PlaySFX("ButtonTap"); }

constexpr bool usable = true, unusable = false;
static void Set(Ref<Button> button, Ref<Text> label, const char* text, bool isUsable) {
    button->interactable = isUsable;
    label->text = Localization::Localize(text);
}

// --- Showing the player

void LobbyPlayerScreen::InitializePlayerValues(int ViewID, int PlayerID, int PlayerGender,
                                               const std::string& PlayerName, int isFriend, int isInParty,
                                               int isInGuild, int level, const std::string& power) {
    viewID = ViewID;
    playerID = PlayerID;
    playerGender = PlayerGender;
    playerLevel = level;
    playerName = PlayerName;
    playerPower = power;
    playerInfoLabel->text = playerName + " " + Localization::Level(playerLevel);

    constexpr int ownParty = 2;  // `isInParty`: 1 for any other party
    bool mayInvite = GuildGrade == GUILD_GRADE::MASTER || GuildGrade == GUILD_GRADE::SUBMASTER;
    Set(friendButton, friendTextLabel, isFriend ? "Already a Friend" : "Add Friend", !isFriend);
    Set(partyButton, partyTextLabel, isInParty ? "In a party" : "Invite to Party", !isInParty);
    const char* guildText = mayInvite ? "Guild Invitation" : "Unable to Invite";
    if (isInGuild) guildText = "Already in a guild";
    Set(guildButton, guildTextLabel, guildText, !isInGuild && mayInvite);
    dontGuildImage->SetActive(!isInGuild && !mayInvite);
    Set(blockButton, blockTextlabel, isInParty == ownParty ? "Cannot block" : "Block", isInParty != ownParty);
    UpdateButtonsFromRoom();
    PlaceBesidePlayer();
}

const RoomPlayer* LobbyPlayerScreen::Player() const {
    for (auto& player : RoomClient::Game().Players())
        if (!player.isLocal && player.name == playerName) return &player;
    return nullptr;
}

// Updates the buttons from what the player's game has told the room about his party, as that is newer than the server's
// answer.
void LobbyPlayerScreen::UpdateButtonsFromRoom() {
    const RoomPlayer* player = Player();
    if (!player) return;
    auto* party = FindProp(player->props, "PartyID");
    bool inParty = party && !Convert<std::string>(*party).empty();
    Set(partyButton, partyTextLabel, inParty ? "in a party" : "Invite to Party", !inParty);
    auto* refusesInvitations = FindProp(player->props, "PartyNoApply");
    if (!refusesInvitations || !std::holds_alternative<bool>(*refusesInvitations)) return;
    if (std::get<bool>(*refusesInvitations))
        Set(partyButton, partyTextLabel, "Decline", unusable);
    else if (inParty)
        Set(tradeButton, tradeTextlabel, "Trade", usable);
}

// Places the panel on the side of the character where there is room.
void LobbyPlayerScreen::PlaceBesidePlayer() {
    auto view = RoomClient::Game().FindView(viewID);
    Ref<Camera> camera = Camera::Main();
    if (!view || !camera) return;
    constexpr float gap = 70, margin = 12;
    // All x count from the middle of the screen.
    const float halfScreen = node->Size().x / 2, halfPanel = background->Size().x / 2;
    const float farthest = halfScreen - halfPanel - margin, distance = gap + halfPanel;
    const float character = camera->WorldToScreen(view->node->Position()).x - halfScreen;
    const bool fitsRight = character + distance <= farthest;
    const float x = fitsRight ? character + distance : character - distance;
    background->SetAnchoredPosition({std::clamp(x, -farthest, farthest), background->AnchoredPosition().y});
}

// --- Inviting

void LobbyPlayerScreen::ShowInvitationSent(const std::string& name) {
    constexpr float toRead = 2;  // seconds; short, as the notice covers the panels' tabs
    TopNotificationManager::Say("You've invited {0}.", name, toRead);
}

void LobbyPlayerScreen::OnInviteToPartyClick() {
    const char* why = nullptr;
    if (PartyLink::partyState == PartyState::MEMBER) why = "You have not power";
    if (PartyLink::partyState == PartyState::MASTER && PartyLink::memberCount() >= PartyLink::partyMaxMemberCount)
        why = "The party is full.";
    std::string name = playerName;
    OnBack();
    if (why)
        DynamicErrorScreen::Say(why);
    else
        PartyManager::Instance().EmitInvite(name);
}

void LobbyPlayerScreen::CloseAfterInviting(bool isSent) {
    OnBack();
    if (!isSent) DynamicErrorScreen::Say("The connection to the server is unstable. please try again.");
}

void LobbyPlayerScreen::OnInviteToGuildButtonClick() {
    PlayTapSound();
    if (!DynamicErrorScreen::RequirePanel("GuildListPanel")) return;
    JsonValue about;
    about["targetName"] = playerName;
    about["guildName"] = GuildNames;
    const bool isSent = Player() && EventClient::Game().Emit("GUILD_INVITE", about.Text());
    if (isSent) ShowInvitationSent(playerName);
    CloseAfterInviting(isSent);
}

void LobbyPlayerScreen::OnViewItemsForTradeButtonClick() {
    PlayTapSound();
    if (OnClickTrade) {  // an earlier request to trade is not answered yet
        OnBack();
        return TopNotificationManager::ShowText(Localization::Localize("I asked for a deal."));
    }
    if (!DynamicErrorScreen::RequirePanel("MyPlayerTradePanel")) return;
    CloseAfterInviting(Player() && DirectTrade::Invite(playerName));
}

// --- Friends, messages, blocking

static Task AddFriend(Friend who) {
    if (co_await ServerFunction::Friend().AddFriends(std::move(who)))
        DynamicErrorScreen::Say("Friend Invite Successful");
}
Friend LobbyPlayerScreen::AsFriend() const {
    return {.name = playerName, .gender = std::to_string(playerGender), .id = std::to_string(playerID)};
}
void LobbyPlayerScreen::OnAddFriendButtonClick() {
    PlayTapSound();
    CoroutineHandler::Instance()->RunCoroutine(AddFriend(AsFriend()));
    OnBack();  // closes the panel, because a second tap would send the invitation again
}

void LobbyPlayerScreen::OnSendPMButtonClick() {
    PlayTapSound();
    Manager().ForceHide(ScreenName());
    ChatLink::StartWhisperTo(playerName);
}

static Task Block(std::string name) {
    bool agrees = co_await DynamicYesNoConfirmationScreen::AskYesNo(
        name + "\n" + Localization::Localize("Are you sure to BLOCK") + "\n" +
        Localization::Localize("unblocking can be done on the friend screen."));
    if (agrees) co_await ServerFunction::Friend().FriendBlockPlayer(std::move(name));
}
void LobbyPlayerScreen::OnBlockButtonClick() {
    PlayTapSound();
    CoroutineHandler::Instance()->RunCoroutine(Block(playerName));
    OnBack();
}

// --- Looking at the player's things and rank

OtherCharacter LobbyPlayerScreen::Who() const {
    return {std::to_string(playerID), std::to_string(playerGender), playerName};
}

void LobbyPlayerScreen::OnViewInfoButtonClick() {
    PlayTapSound();
    ViewInfo(Who());
}
void LobbyPlayerScreen::ViewInfo(OtherCharacter who) {
    ViewedPlayer::Begin(std::move(who));
    ViewedPlayer::otherPlayerInfoClicked = true;
    ViewedPlayer::isLoading = true;
    Manager().Show("CompanionPVEEquipPanel");
    if (auto companions = Manager().GetActiveScreen("CompanionPVEEquipPanel")) {
        constexpr float places[] = {645, 665};  // moves the panel's first two parts beside "EquipmentPanel"
        for (int i = 0; i < 2; i++) {
            Ref<Node> part = companions->node->Child(i);
            part->SetAnchoredPosition({places[i], part->AnchoredPosition().y});
        }
        companions->node->Get<Image>()->SetEnabled(true);
        companions->node->Find("Board/Ground")->SetActive(false);  // the panel's own background is dark already
    }
    Manager().Show("EquipmentPanel");
}

void LobbyPlayerScreen::OnViewCompanionsButtonClick() {
    PlayTapSound();
    ViewedPlayer::Begin(Who());
    if (auto hud = Hud()) hud->OnCompanionButtonClick();
}

void LobbyPlayerScreen::OnViewRankButtonClick() {
    PlayTapSound();
    // ViewedPlayer::Begin() is not called, so panels go on showing the player's own things.
    ViewedPlayer::otherPlayerRankingClicked = true;
    ViewedPlayer::otherPlayerRankingName = playerName;
    ViewedPlayer::otherPlayerLevel = playerLevel;
    ViewedPlayer::otherPlayerPower = playerPower;
    if (auto hud = Hud()) hud->OnRankingButtonClick();
}

void LobbyPlayerScreen::OnCloseButtonClick() {
    PlayTapSound();
    OnBack();
}
