#include "game/social/chat/window/ChatContent.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/template/Templates.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "game/core/records/ChatLink.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/social/chat/ChatUI.h"
#include "game/social/chat/Macros.h"
#include "game/social/friends/renewFriend.h"
#include "game/ui/BackKey.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(ChatContent, Component, line, window, BlockPanel, sendButton, macroButton, newest, lines, inputField,
       BlockNameText, tabs)
CALLS(ChatContent, OnTouch, Enlarge, Close, Choose, OnChatClick, ButtonMacroChatting, ButtonMore, ButtonBlock)

static bool ShowsChat(const std::string& scene) {
    return HasChat(scene) || scene == "Lobby" || scene == "WorldMap" || scene == "Mine";
}

static const bool chatHooksRegistered = [] {
    ChatLink::StartWhisperTo = [](auto& name) {
        if (auto chat = ChatContent::Get()) chat->WhisperTo(name);
    };
    UIScreenManager::ChatInputCheck = [] {
        auto chat = ChatContent::Get();
        if (chat && chat->eChatingState == ChatContent::FullLine && !chat->inputField->text.empty())
            chat->inputField->Activate();
    };
    BackKey::closeChat = [] {
        auto chat = ChatContent::Get();
        if (!chat || chat->eChatingState != ChatContent::FullLine) return false;
        chat->Close();
        return true;
    };
    return true;
}();

void ChatContent::CreateIn(const std::string& scene) {
    constexpr const char* panel = "ChatHUDPanel";
    if (!ShowsChat(scene) || !UIScreenManager::isInstance()) return;
    Ref<Node> window = Templates::Find(panel)->Copy(UIScreenManager::Instance()->node->Parent());
    window->name = panel;
    Localization::Translate(*window);
}
void ChatContent::OnCreated() { content = this; }
void ChatContent::OnFirstFrame() {
    inputField->onSubmitted.Add([this](const std::string&) { OnChatClick(); });
    if (Scenes::Active() == "WorldMap")
        line->SetAnchoredPosition({24, 4});  // below the map's path
    else if (Scenes::Active() == "Mine")
        line->SetAnchoredPosition({24, 32});  // below the ground that is dug
    else if (Scenes::Active() != "Lobby")
        line->SetAnchoredPosition({272, 16});  // between the stick and the potions
    inputField->SetText(draftText);
    Close();
    // What was meant for everybody in the last scene is now meant for everybody in this one.
    if (draftTab != ChatUI::Party && draftTab != ChatUI::Whisper) draftTab = ChatLink::selectedItemIndex;
}

// --- Size and visibility

// Drawing orders of the chat's canvas. With `orderAboveBars` it also lies above a fight's bars.
constexpr int orderBelowPanels = 3, orderBelowAll = -1, orderAboveBars = 11;

static bool IsFightScene() { return HasChat(SceneName); }
static bool IsVillageMenuOpen() {
    auto village = LobbyHUDScreen::Shown();
    auto isOpen = [&](const char* name) {  // the mine has no such menu
        Ref<Node> menu = village->node->Find(name);
        return menu && menu->IsActiveIgnoringParents();
    };
    return village && (isOpen("hudContainer") || isOpen("GrowupShade"));
}
static bool IsChatLineVisible(bool isCovered) {  // the player can write wherever nothing covers the scene
    auto village = LobbyHUDScreen::Shown();
    bool folded = (village && village->chatToggleButton->isOn) || IsVillageMenuOpen();
    return TutorialDone() && !folded && !isCovered;
}

static bool IsTouchedOutside(const Node& window) {
    for (int i = 0; i < Input::TouchCount(); i++) {
        const Touch& touch = Input::GetTouch(i);
        if (touch.phase != TouchEvent::Phase::Begin) continue;
        Ref<Node> touched = SceneView::At(touch.position).node;
        while (touched && touched.Get() != &window) touched = touched->Parent();
        if (!touched) return true;
    }
    return false;
}

// Other panels, such as questions, would open below the chat, so it closes for them. An invitation lies above it. That
// and the window for a lost connection do not close it, as the player may be writing.
static bool CoversOtherPanel() {
    constexpr int ownPanelOfTheScene = 1;  // always open, with the scene's buttons
    auto isUsable = [](auto& screen) {
        return screen && !screen->onlyShows && !screen->ScreenName().starts_with("LoadingWindowPanel") &&
               screen->ScreenName() != "PartyInvitePanel";
    };
    return std::ranges::count_if(UIScreenManager::Instance()->GetActiveScreenList(), isUsable) > ownPanelOfTheScene;
}

void ChatContent::OnFrame() {
    draftText = inputField->text;
    if (eChatingState == FullLine) draftTab = ChatLink::selectedItemIndex;
    CloseWhenUnused();
    const bool isFull = eChatingState == FullLine;
    const bool isCovered = UIScreenManager::isInstance() && UIScreenManager::Instance()->HasPanelInFront();
    FullChattingView = int(isFull);
    line->SetActive(!isFull && IsChatLineVisible(isCovered));
    // They would stick out behind the window, and cover the village's menus.
    node->Find("Notices")->Get<CanvasGroup>()->alpha = isFull || IsVillageMenuOpen() ? 0 : 1;
    sendButton->SetActive(!inputField->text.empty());
    // Prepared messages are heard by all or the party, never by a single player.
    macroButton->SetActive(inputField->text.empty() && ChatLink::selectedItemIndex != ChatUI::Whisper);
    if (drawnChanges != ChatUI::Instance().changes) DrawLines();
}

void ChatContent::CloseWhenUnused() {
    if (eChatingState == FullLine) {
        // The village's buttons do nothing while the chat is open, so a tap outside closes it.
        const bool hasLeft =
            LobbyHUDScreen::Shown() && !UIScreenManager::Instance()->HasLoadingWindow() && IsTouchedOutside(*window);
        if (hasLeft || CoversOtherPanel()) Close();
    }
    if (IsTouchedOutside(*line)) isReading = false;
    if (eChatingState == WindowLine && !isReading && Time::now > closeTime) Close();
}

void ChatContent::DrawLines() {
    auto& chat = ChatUI::Instance();
    drawnChanges = chat.changes;
    const auto all = chat.Lines(ChatLink::selectedItemIndex);
    if (all.empty()) newest[0]->text = Localization::Localize("Enter text...");
    for (std::size_t i = 0; i < newest.size(); i++) {
        const bool exists = i < all.size();
        newest[i]->node->SetActive(i == 0 || (eChatingState == WindowLine && exists));
        if (exists) ChatUI::Draw(*newest[i], all[all.size() - 1 - i]);
    }
    if (eChatingState == FullLine)
        lines->Show(all, [this](Text& text, const ChatMessage& message) { Draw(text, message); });
}

void ChatContent::Draw(Text& text, const ChatMessage& message) {  // a tap on a whisper answers it
    ChatUI::Draw(text, message);
    if (message.type != "system" && message.type != "sending") {  // the name has a colour of its own
        bool isOwn = message.Sender == FinalUsername;
        text.rich = true;
        text.text = (isOwn ? "<color=#A9D6FF>" : "<color=#FFD66B>") + EscapeTags(message.Sender) +
                    "</color>: " + EscapeTags(message.Message);
        if (isOwn && message.type == "normal") text.color = White;
    }
    text.hit = message.type == "whisper";
    if (!text.hit) return;
    text.node->GetOrAdd<Button>()->onClick.Add([this, other = message.ForPm] { WhisperTo(other); });
}

void ChatContent::ResizeForState(eChatState state) {
    constexpr float oneLine = 56, severalLines = 165;
    eChatingState = state;
    drawnChanges = nothing;
    line->SetSize({line->Size().x, state == WindowLine ? severalLines : oneLine});
}

void ChatContent::OnTouch() {
    constexpr double SizeRestoreTime = 3;
    if (eChatingState == WindowLine || ChatUI::Instance().Lines(ChatLink::selectedItemIndex).empty()) return Enlarge();
    SoundManager::PlayButtonTapSFX();
    ResizeForState(WindowLine);
    closeTime = Time::now + SizeRestoreTime;
    isReading = true;
}
void ChatContent::Enlarge() {
    SoundManager::PlayButtonTapSFX();
    ResizeForState(FullLine);
    window->SetActive(true);
    BlockPanel->SetActive(false);
    if (!inputField->text.empty()) SelectTab(draftTab);
    node->Get<Canvas>()->order = orderAboveBars;
    // The temple's hall has a tab of its own in place of these two.
    for (int tab : {ChatUI::Normal, ChatUI::System}) tabs[tab]->node->Parent()->SetActive(!toCooperativeLobby);
    tabs[ChatUI::CooperativeDungeon]->node->Parent()->SetActive(toCooperativeLobby);
}
void ChatContent::Close() {
    if (!HasWords()) inputField->SetText("");  // what the player says to all later would go to the reader named there
    SelectTab(ChatUI::SceneTab());             // the line over the scene shows everything that is said here
    ResizeForState(BasicLine);
    node->Get<Canvas>()->order = IsFightScene() ? orderBelowAll : orderBelowPanels;
    window->SetActive(false);
}

void ChatContent::Choose(int tab) {
    // What is written in the tab for whispers was meant for one player.
    if (ChatLink::selectedItemIndex == ChatUI::Whisper && tab != ChatUI::Whisper) inputField->SetText("");
    SelectTab(tab);
}
void ChatContent::SelectTab(int tab) {
    ChatLink::selectedItemIndex = tab;
    drawnChanges = nothing;
    lines->ScrollToEnd();
    for (int i = 0; i < tabs.Count(); i++)
        tabs[i]->sprite = Sprites::Find("renewuiresource", i == tab ? "button_Selected" : "tab");
}

void ChatContent::WhisperTo(const std::string& name) {
    Enlarge();
    SelectTab(ChatUI::Whisper);
    inputField->SetText(name + "#");
    inputField->Activate();
}

// --- Sending

// What stands in the field before the words: the reader of a private message, such as "Ann#", else nothing.
static std::string ReaderIn(const std::string& text) {
    const bool isPrivate = ChatLink::selectedItemIndex == ChatUI::Whisper;
    return isPrivate ? text.substr(0, text.find('#') + 1) : "";
}
bool ChatContent::HasWords() const { return inputField->text != ReaderIn(inputField->text); }

void ChatContent::OnChatClick() {
    if (!HasWords()) return;
    int tab = ChatLink::selectedItemIndex;
    if (!ChatUI::Instance().Say(tab, inputField->text)) return;
    SoundManager::PlayButtonTapSFX();
    inputField->SetText(ReaderIn(inputField->text));  // his next words are for the same player
    SelectTab(tab);                                   // shows its end, where the player's words stand
}

void ChatContent::GiveBack(int tab, const ChatMessage& unheard) {
    if (!content || content->eChatingState != FullLine || tab != ChatLink::selectedItemIndex) return;
    const std::string reader = tab == ChatUI::Whisper ? unheard.ForPm + "#" : "";
    const bool hasNewWords = content->inputField->text != reader;
    if (!hasNewWords) content->inputField->SetText(reader + unheard.Message);
}

void ChatContent::ButtonMacroChatting() {
    SoundManager::PlayButtonTapSFX();
    bool isOpen = eChatingState == FullLine;
    int tab = ChatLink::selectedItemIndex;
    Close();
    SelectTab(tab);  // the prepared message goes to this tab
    if (auto panel = UIScreenManager::Instance()->Show("MacroSettingPanel").As<MacroSettingPanel>())
        panel->chattingOn = isOpen;
}

// --- Blocking a player

void ChatContent::ButtonMore() {
    SoundManager::PlayButtonTapSFX();
    BlockPanel->SetActive(!BlockPanel->IsActiveIgnoringParents());
    BlockNameText->SetText("");
}

static Task Block(std::string name) {
    if (co_await ServerFunction::Friend().FriendBlockPlayer(name))
        DynamicErrorScreen::Say(Format(Localization::Localize("{0} chat blocked."), EscapeTags(name)));
}
void ChatContent::ButtonBlock() {
    SoundManager::PlayButtonTapSFX();
    BlockPanel->SetActive(false);
    std::string name = ToCleanSingleLine(BlockNameText->text);
    if (name.empty()) return;
    if (name == FinalUsername) return void(DynamicErrorScreen::Say("You cannot block yourself."));
    const std::string question = Format(Localization::Localize("Do you want to block {0}?"), EscapeTags(name));
    const std::string results = Localization::Localize("unblocking can be done on the friend screen.");
    DynamicYesNoConfirmationScreen::Ask(question + "\n" + results,
                                        [name] { CoroutineHandler::Instance()->RunCoroutine(Block(name)); });
}
