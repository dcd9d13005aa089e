#include "game/social/friends/FriendListScreen.h"

#include <set>

#include "engine/data/Format.h"
#include "engine/net/events/EventClient.h"
#include "engine/text/PlayerText.h"
#include "game/core/figure/Outfit.h"
#include "game/core/records/ChatBlockList.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/guide/Guide.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/hub/people/LobbyPlayerScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

FIELDS(FriendListScreen, ListScreen, searchBar, searchField, hint, hintText)
CALLS(FriendListScreen, OnSearchButtonClick)

using enum FriendData::EDataKinds;
static Friend_Instance& FriendServer() { return ServerFunction::Friend(); }

static std::set<std::string> knownRequesters;  // requests that the player has been told about
static const bool requestersResetRegistered = ResetOnCharacterChange(knownRequesters);

static void ShowFriendRequest(const std::string& name) {
    // Some scenes have no strip for notices: the player is then told in the village.
    if (!TopNotificationManager::HasInstance()) return;
    knownRequesters.insert(name);
    TopNotificationManager::Say("{0} would like to be your friend.", name);
}

// Remembers whose requests are loaded, and returns one that the player has not been told about; "": there is none.
static std::string RememberRequesters() {
    const std::set<std::string> knownBefore = std::exchange(knownRequesters, {});
    std::string newRequester;
    for (auto& requester : FriendData::Of(REQUEST)) {
        knownRequesters.insert(requester.name);
        if (newRequester.empty() && !knownBefore.contains(requester.name)) newRequester = requester.name;
    }
    return newRequester;
}

// The strip with the notice would cover a panel that the player opens meanwhile.
static Task HideNoticeWhenPanelOpens() {
    auto strip = TopNotificationManager::Instance()->TopNotificationPanel();
    auto isOver = [=, notice = strip->message->text] {
        return !strip->node->IsActiveIgnoringParents() || strip->message->text != notice;
    };
    co_await Until([=] { return isOver() || !Guide::IsVillageInFront(); });
    if (!isOver()) strip->TopNotificationStop();
}

// Tells the player one of the requests that came while he was away. The tab shows how many there are.
static Task ShowWaitingRequests() {
    constexpr float toArrive = 2;
    auto isListOpen = [] { return UIScreenManager::Instance()->IsVisible("FriendListPanel"); };
    co_await Seconds(toArrive);
    co_await Until([=] { return Guide::IsVillageInFront() || isListOpen(); });  // after the village's greetings
    if (isListOpen()) co_return;
    if (!co_await FriendServer().FriendRequest()) co_return;
    const std::string newRequester = RememberRequesters();
    if (newRequester.empty()) co_return;
    co_await Until(Guide::IsVillageInFront);
    ShowFriendRequest(newRequester);
    co_await HideNoticeWhenPanelOpens();
}

// Called when another player sends a request, accepts one, or ends the friendship.
static void OnFriendsChanged(const JSONNode& data) {
    auto textOf = [&](const char* key) { return data.HasKey(key) ? data[key].AsText() : std::string(); };
    std::string name = textOf("name"), news = textOf("news");
    if (!name.empty() && !IsBlocked(name)) {
        if (news == "asks") ShowFriendRequest(name);
        if (news == "agrees") TopNotificationManager::Say("You and {0} are now friends!", name);
    }
    if (!UIScreenManager::isInstance()) return;
    if (auto open = UIScreenManager::Instance()->Open<FriendListScreen>("FriendListPanel")) open->ShowChanges();
}
static const bool friendEventsRegistered = [] {
    LobbyHUDScreen::onShown.push_back([](LobbyHUDScreen& village) {
        [[maybe_unused]] static const int listens = EventClient::Game().On("FRIENDS_CHANGED", OnFriendsChanged);
        if (GameInformation::TutorialDone()) village.StartTask(ShowWaitingRequests());
    });
    return true;
}();

void FriendListScreen::ShowChanges() {
    if (tab != SEARCH) ReloadInBackground();
}

Task FriendListScreen::RefreshFriendRequestCount() {
    if (co_await FriendServer().FriendRequest()) UIScreenManager::Redraw();
}

static void ListBlockedPlayers() {  // needs no request: the game knows them, as it hides what they write
    FriendData::Of(BLOCK).clear();
    for (auto& blocked : ChatBlockList)
        FriendData::Of(BLOCK).Add(
            {.name = blocked.name, .level = blocked.level, .gender = blocked.gender, .id = blocked.id});
}

TaskOf<bool> FriendListScreen::Load(int kind) {
    // The tab of the requests shows their number, whichever list is open. Unlike the lists, the number is not loaded
    // again when the player only changes the tab.
    const bool isRequestCountOutdated = mustAskServer;
    if (isRequestCountOutdated && kind != REQUEST) StartTask(RefreshFriendRequestCount());
    switch (kind) {
        case FRIEND:
            co_return bool(co_await FriendServer().PlayerFriendsList());
        case RECOMMEND:
            co_return bool(co_await FriendServer().RecommendedFriends());
        case REQUEST:
            co_return bool(co_await FriendServer().FriendRequest());
        case SEND:
            co_return bool(co_await FriendServer().FriendAddList());
        case SEARCH:
            co_return bool(co_await FriendServer().SearchPlayer(ToCleanSingleLine(searchField->text)));
        case BLOCK:
            ListBlockedPlayers();
            co_return true;
        default:
            co_return false;
    }
}

void FriendListScreen::OnSearchButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    StartTask(Reload());
}

// --- Rows

// The bar for a search is above the list. Below a short list there is room for a hint.
void FriendListScreen::PlaceListAndHint() {
    constexpr float tall = 460, searchBarHeight = 84, rowHeight = 92, foot = 22;
    const float above = tab == SEARCH ? searchBarHeight : 0;
    searchBar->SetActive(tab == SEARCH);
    rows->node->SetSize({rows->node->Size().x, tall - above});
    rows->node->SetAnchoredPosition({0, searchBar->AnchoredPosition().y - above});
    const int count = FriendData::Of(tab).Count();
    const float room = tall - above - float(count) * rowHeight - hint->Size().y;
    hint->SetActive(count > 0 && room > 0);
    hint->SetAnchoredPosition({0, foot + room / 2});
}

void FriendListScreen::Redraw() {
    PlaceListAndHint();
    int waiting = FriendData::Of(REQUEST).Count();
    tabs[REQUEST]->node->GetInChildren<Text>()->text =
        Localization::Localize("Requests") + (waiting ? " (" + std::to_string(waiting) + ")" : "");
    bool hasAsked = tab != SEARCH || !searchField->text.empty();
    const char* noRows = tab == FRIEND ? "No friends yet. Look among those recommended." : "No one here.";
    rows->emptyText->Get<Text>()->text = hasAsked ? Localization::Localize(noRows) : "";
    hintText->text = Localization::Localize(tab == BLOCK ? "You don't see what blocked players write."
                                                         : "Tap the eye to see someone's gear and companions.");
    rows->Show(FriendData::Of(tab), [this](ListRow& row, const Friend& person) { Draw(row, person); });
}

void FriendListScreen::Draw(ListRow& row, const Friend& person) {
    auto say = [](const char* key) { return Localization::Localize(key); };
    row.Say("Name", person.name);
    row.Say("Level", Localization::Level(person.level));
    row.Say("Date", person.date);
    row.Picture("Face", Outfit::PortraitOf(person.name, ToIntOr0(person.gender)));
    row.Show("OnlineMark", person.IsOnline());
    if (tab != BLOCK) row.Say("Online", "(" + say(person.IsOnline() ? "Online" : "Offline") + ")");
    // Who fights is online, but in no channel.
    if (!person.channel.empty() && person.channel != "0") row.Say("Channel", say("Channel") + " " + person.channel);
    row.OnTap("ViewInfo", [person] { LobbyPlayerScreen::ViewInfo({person.id, person.gender, person.name}); });
    DrawButtons(row, person);
}

// What the buttons of a row do depends on the tab.
struct RowAction {
    int tab;
    std::string_view button;
    const char* name;
    TaskOf<Answer> (*run)(const Friend& person);
};
static const RowAction* FindAction(int tab, std::string_view button) {
    using F = const Friend&;
    static constexpr RowAction actions[] = {
        {FRIEND, "Second", "Delete", [](F person) { return FriendServer().RemoveFriend(person.name); }},
        {RECOMMEND, "First", "Request", [](F person) { return FriendServer().AddFriends(person); }},
        {REQUEST, "First", "Accept",
         [](F person) { return FriendServer().AcceptFriends(person, Friend_Instance::Accept); }},
        {REQUEST, "Second", "Reject",
         [](F person) { return FriendServer().AcceptFriends(person, Friend_Instance::Reject); }},
        {SEND, "First", "Cancel",
         [](F person) { return FriendServer().AcceptFriends(person, Friend_Instance::Cancel); }},
        {BLOCK, "First", "Unblock", [](F person) { return FriendServer().UnBlock(person.name); }}};
    for (auto& action : actions)
        if (action.tab == tab && action.button == button) return &action;
    return nullptr;
}

void FriendListScreen::DrawButtons(ListRow& row, const Friend& person) {
    for (std::string button : {"First", "Second"}) {
        const RowAction* action = FindAction(tab, button);
        row.Show(button, action != nullptr);
        if (!action) continue;
        row.Say(button + "Text", Localization::Localize(action->name));
        row.OnTap(button, [self = Ref(this), person, action] {
            auto run = [self, person, action] {
                if (self) self->StartTask(self->Work(self->Do(action->run(person))));
            };
            const bool endsFriendship = action->tab == FRIEND;
            if (!endsFriendship) return run();
            auto question = Localization::Localize("Remove {0} from your friends?");
            DynamicYesNoConfirmationScreen::Ask(Format(question, EscapeTags(person.name)), run);
        });
    }
}

Task FriendListScreen::Do(TaskOf<Answer> deed) {
    if (co_await std::move(deed)) co_await Reload();
}
