#include "game/economy/trade/Board.h"

#include "engine/net/rooms/RoomClient.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Layout.h"
#include "game/battle/player/PlayerControllerLobby.h"
#include "game/core/figure/Outfit.h"
#include "game/core/records/ChatBlockList.h"
#include "game/core/records/ChatLink.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/multiplayer/village/TradeCalls.h"
#include "game/social/chat/ChatUI.h"
#include "game/social/chat/window/ChatContent.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(OtherPlayerTradeScreen, ListScreen, listingInputField, editButton)
CALLS(OtherPlayerTradeScreen, OnEnterListingClick, OnCancelListingClick, OnEditClick)
FIELDS(OtherPlayerTradeEditScreen, ListScreen)
CALLS(OtherPlayerTradeEditScreen, OnEditButtonClick, OnDeleteButtonClick, OnCancelListingClick)
FIELDS(TradeChatScreen, ActiveScreen, partner, partnerTab)
CALLS(TradeChatScreen, OnPartnerTabClick, OnCloseTradeChatButtonClick)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

static void Talk(const std::string& name) {
    Manager().AllBack();  // closes all panels, because the chat closes itself while another panel is open
    Manager().Show("TradeChatPanel");
    if (auto beside = Manager().Open<TradeChatScreen>("TradeChatPanel")) beside->TalkTo(name);
}

static int GenderOf(const std::string& player) {
    auto& here = RoomClient::Game().Players();
    auto found = std::ranges::find(here, player, &RoomPlayer::name);
    return found == here.end() ? 0 : GetPropAs<int>(found->props, "Gender");
}

// `drawOwn` adds what the player can do with the own line.
static void ShowListings(Rows& rows, std::function<void(ListRow&)> drawOwn = {}) {
    struct Line {
        std::string name, words;
    };
    List<Line> lines;
    for (int i = 0; i < std::min(otherPlayerListingName.Count(), otherPlayerListing.Count()); i++)
        if (!IsBlocked(otherPlayerListingName[i])) lines.Add({otherPlayerListingName[i], otherPlayerListing[i]});
    std::ranges::stable_partition(lines, [](const Line& line) { return line.name == FinalUsername; });  // his own first
    rows.Show(std::move(lines), [drawOwn](ListRow& row, const Line& line) {
        bool isOwn = line.name == FinalUsername;
        row.Say("Name", line.name);
        row.Say("Words", line.words);
        row.Picture("Face", Outfit::PortraitOf(line.name, GenderOf(line.name)));
        row.Show("Trade", !isOwn);
        row.Show("Chat", !isOwn);
        row.OnTap("Trade", [name = line.name] { TradeCalls::Invite(name); });
        row.OnTap("Chat", [name = line.name] { Talk(name); });
        if (isOwn && drawOwn) drawOwn(row);
    });
}

void OtherPlayerTradeScreen::Redraw() {
    ShowListings(*rows);
    editButton->node->SetActive(otherPlayerListingName.IndexOf(FinalUsername) >= 0);
}

void OtherPlayerTradeScreen::OnEnterListingClick() {
    SoundManager::PlayButtonTapSFX();
    std::string words = ToCleanSingleLine(listingInputField->text);
    if (words.empty()) return void(DynamicErrorScreen::Say("Please enter an item name and description."));
    if (Scenes::Active() == "Lobby" && myPhotonView && RoomClient::Game().GetRoom()) {
        RoomClient::Game().Call(myPhotonView, "SendTradeActivity", RoomTarget::AllBuffered, {words});
        // Whoever has a line on the board sits down alone in the village.
        if (auto walker = myPhotonView->node->GetInChildren<PlayerControllerLobby>())
            walker->PlayOnce("[Normal] crouch");
        if (LobbyGenerator::isInstance())
            for (auto& companion : LobbyGenerator::instance->petLobbyEquipped) companion->SetActive(false);
    }
    OnBack();
}
void OtherPlayerTradeScreen::OnCancelListingClick() {
    listingInputField->SetText("");
    OnBackButtonClick();
}
void OtherPlayerTradeScreen::OnEditClick() {
    SoundManager::PlayButtonTapSFX();
    Manager().Show("OtherPlayerTradeEditPanel");
}

// --- The player's own line

void OtherPlayerTradeEditScreen::Redraw() {
    ShowListings(*rows, [this](ListRow& row) {
        row.Show("Edit", true);
        row.Show("Delete", true);
        row.OnTap("Edit", [this] { OnEditButtonClick(); });
        row.OnTap("Delete", [this] { OnDeleteButtonClick(); });
    });
}
void OtherPlayerTradeEditScreen::OnEditButtonClick() {
    SoundManager::PlayButtonTapSFX();
    OnBack();
    Manager().Show("OtherPlayerTradePanel");
}
static void DeleteListing() {
    constexpr int close = 0;  // 1 opens it
    using namespace GameInformation;
    RoomClient::Game().Call(myPhotonView, "OpenCloseListing", RoomTarget::AllBuffered, {close, playerViewID});
    if (LobbyGenerator::isInstance())
        for (auto& companion : LobbyGenerator::instance->petLobbyEquipped) companion->SetActive(true);
    Manager().ForceHide("OtherPlayerTradeEditPanel");
    Manager().Show("OtherPlayerTradePanel");
}
void OtherPlayerTradeEditScreen::OnDeleteButtonClick() {
    SoundManager::PlayButtonTapSFX();
    DynamicYesNoConfirmationScreen::Ask("Are you sure you want to delete your listing?", DeleteListing);
}

// --- Beside the private chat

void TradeChatScreen::TalkTo(const std::string& name) {
    partner->text = name;
    ChatLink::StartWhisperTo(name);  // opens the chat and writes the name into its field
    if (otherTabs.empty()) AddTab();
}
void TradeChatScreen::AddTab() {  // the chat's window has tabs for its channels only
    auto chat = ChatContent::Get();
    if (!chat) return;
    Ref<Node> row = chat->tabs[ChatUI::Normal]->node->Parent()->Parent();
    for (auto& tab : row->Children())
        if (tab->IsActiveIgnoringParents()) otherTabs.Add({tab, tab->Size()});
    float gap = row->Get<Row>()->gap, count = float(otherTabs.Count() + 1);
    float width = (row->Size().x - gap * (count - 1)) / count;
    partnerTab->node->SetParent(row, false);
    partnerTab->node->SetActive(true);
    partnerTab->node->SetSize({width, partnerTab->node->Size().y});
    for (auto& [tab, size] : otherTabs) tab->SetSize({width, size.y});
}
void TradeChatScreen::OnPartnerTabClick() { TalkTo(partner->text); }
void TradeChatScreen::OnDestroyed() {
    for (auto& [tab, size] : otherTabs)  // they had made room for the partner's tab
        if (tab) tab->SetSize(size);
    if (partnerTab) partnerTab->node->Destroy();
    ActiveScreen::OnDestroyed();
}

void TradeChatScreen::OnCloseTradeChatButtonClick() {
    SoundManager::PlayButtonTapSFX();
    OnBack();
}
void TradeChatScreen::OnFrame() {  // closes this panel once the chat has closed
    bool isChosen = ChatLink::selectedItemIndex == ChatUI::Whisper;
    partnerTab->sprite = Sprites::Find("renewuiresource", isChosen ? "button_Selected" : "tab");
    bool isChatEnlarged = GameInformation::FullChattingView == 1;
    if (isChatEnlarged)
        wasChatEnlarged = true;
    else if (wasChatEnlarged)
        ActiveScreen::OnBack();
}
void TradeChatScreen::OnBack() {
    if (auto talk = ChatContent::Get()) talk->Close();
    ActiveScreen::OnBack();
}
