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
static Friend_Instance& Area() { return ServerFunction::Friend(); }

static std::set<std::string> knownRequesters;  // requests that the player has been told about
static const bool requestersResetRegistered = ResetOnCharacterChange(knownRequesters);

static void ShowFriendRequest(const std::string& name) {
    // Some scenes have no strip for notices: the player is then told in the village.
    if (!TopNotificationManager::HasInstance()) return;
    knownRequesters.insert(name);
    TopNotificationManager::Say("{0} would like to be your friend.", name);
}

// Tells the player one of the requests that came while he was away. The tab shows how many there are.
static Task ShowWaitingRequests() {
    constexpr float toArrive = 2;
    auto looks = [] { return UIScreenManager::Instance()->IsVisible("FriendListPanel"); };
    co_await Seconds(toArrive);
    co_await Until([=] { return Guide::IsVillageInFront() || looks(); });  // after the village's greetings
    if (looks()) co_return;
    if (!co_await Area().FriendRequest()) co_return;
    std::set<std::string> read;
    std::swap(read, knownRequesters);
    std::string unread;
    for (auto& one : FriendData::Of(REQUEST)) {
        knownRequesters.insert(one.name);
        if (unread.empty() && !read.contains(one.name)) unread = one.name;
    }
    if (unread.empty()) co_return;
    co_await Until(Guide::IsVillageInFront);
    ShowFriendRequest(unread);
    auto strip = TopNotificationManager::Instance()->TopNotificationPanel();
    auto isRead = [=, told = strip->message->text] {
        return !strip->node->IsActiveIgnoringParents() || strip->message->text != told;
    };
    co_await Until([=] { return isRead() || !Guide::IsVillageInFront(); });
    if (!isRead()) strip->TopNotificationStop();  // the strip would cover the panel that was opened
}

// Called when another player sends a request, accepts one, or ends the friendship.
static void OnFriendsChanged(const JSONNode& data) {
    auto told = [&](const char* key) { return data.HasKey(key) ? data[key].AsText() : std::string(); };
    std::string name = told("name"), news = told("news");
    if (!name.empty() && !IsBlocked(name)) {
        if (news == "asks") ShowFriendRequest(name);
        if (news == "agrees") TopNotificationManager::Say("You and {0} are now friends!", name);
    }
    if (!UIScreenManager::isInstance()) return;
    if (auto open = UIScreenManager::Instance()->Open<FriendListScreen>("FriendListPanel")) open->ShowChanges();
}
static const bool here = [] {
    LobbyHUDScreen::onShown.push_back([](LobbyHUDScreen& village) {
        [[maybe_unused]] static const int listens = EventClient::Game().On("FRIENDS_CHANGED", OnFriendsChanged);
        if (GameInformation::TutorialDone()) village.StartTask(ShowWaitingRequests());
    });
    return true;
}();

void FriendListScreen::ShowChanges() {
    if (tab != SEARCH) ReloadInBackground();
}

// Loads the requests, whichever list is open, as their tab shows how many there are.
Task FriendListScreen::RefreshFriendRequestCount() {
    if (co_await Area().FriendRequest()) UIScreenManager::Redraw();
}

TaskOf<bool> FriendListScreen::Load(int kind) {
    if (anew && kind != REQUEST) StartTask(RefreshFriendRequestCount());
    switch (kind) {
        case FRIEND:
            co_return bool(co_await Area().PlayerFriendsList());
        case RECOMMEND:
            co_return bool(co_await Area().RecommendedFriends());
        case REQUEST:
            co_return bool(co_await Area().FriendRequest());
        case SEND:
            co_return bool(co_await Area().FriendAddList());
        case SEARCH:
            co_return bool(co_await Area().SearchPlayer(ToCleanSingleLine(searchField->text)));
        default:
            break;
    }
    FriendData::Of(BLOCK).clear();
    for (auto& one : ChatBlockList)
        FriendData::Of(BLOCK).Add({.name = one.name, .level = one.level, .gender = one.gender, .id = one.id});
    co_return true;
}

void FriendListScreen::OnSearchButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    StartTask(Reload());
}

// --- Rows

void FriendListScreen::Redraw() {
    searchBar->SetActive(tab == SEARCH);
    constexpr float tall = 460, searchBarHeight = 84;
    float below = tab == SEARCH ? searchBarHeight : 0;
    rows->node->SetSize({rows->node->Size().x, tall - below});
    rows->node->SetAnchoredPosition({0, searchBar->AnchoredPosition().y - below});
    int waiting = FriendData::Of(REQUEST).Count();
    tabs[REQUEST]->node->GetInChildren<Text>()->text =
        Localization::Localize("Requests") + (waiting ? " (" + std::to_string(waiting) + ")" : "");
    bool hasAsked = tab != SEARCH || !searchField->text.empty();
    const char* noRows = tab == FRIEND ? "No friends yet. Look among those recommended." : "No one here.";
    rows->emptyText->Get<Text>()->text = hasAsked ? Localization::Localize(noRows) : "";
    constexpr float row = 92, foot = 22;
    int count = FriendData::Of(tab).Count();
    float left = tall - below - float(count) * row - hint->Size().y;
    hint->SetActive(count > 0 && left > 0);
    hint->SetAnchoredPosition({0, foot + left / 2});
    hintText->text = Localization::Localize(tab == BLOCK ? "You don't see what blocked players write."
                                                         : "Tap the eye to see someone's gear and companions.");
    rows->Show(FriendData::Of(tab), [this](ListRow& row, const Friend& one) { Draw(row, one); });
}

void FriendListScreen::Draw(ListRow& row, const Friend& one) {
    auto say = [](const char* key) { return Localization::Localize(key); };
    row.Say("Name", one.name);
    row.Say("Level", Localization::Level(one.level));
    row.Say("Date", one.date);
    row.Picture("Face", Outfit::PortraitOf(one.name, ToIntOr0(one.gender)));
    row.Show("OnlineMark", one.IsOnline());
    if (tab != BLOCK) row.Say("Online", "(" + say(one.IsOnline() ? "Online" : "Offline") + ")");
    // Who fights is online, but in no channel.
    if (!one.channel.empty() && one.channel != "0") row.Say("Channel", say("Channel") + " " + one.channel);
    row.OnTap("ViewInfo", [one] { LobbyPlayerScreen::ViewInfo({one.id, one.gender, one.name}); });
    DrawButtons(row, one);
}

void FriendListScreen::DrawButtons(ListRow& row, const Friend& one) {
    struct Deed {
        const char* name;
        TaskOf<Answer> (*run)(const Friend&);
    };
    using F = const Friend&;
    static const std::array<std::array<Deed, 2>, END> deeds{{
        {{{}, {"Delete", [](F one) { return Area().RemoveFriend(one.name); }}}},
        {{{"Request", [](F one) { return Area().AddFriends(one); }}}},
        {{{"Accept", [](F one) { return Area().AcceptFriends(one, Friend_Instance::Accept); }},
          {"Reject", [](F one) { return Area().AcceptFriends(one, Friend_Instance::Reject); }}}},
        {{{"Cancel", [](F one) { return Area().AcceptFriends(one, Friend_Instance::Cancel); }}}},
        {{{"Unblock", [](F one) { return Area().UnBlock(one.name); }}}},
        {},
    }};
    constexpr const char *buttons[] = {"First", "Second"}, *texts[] = {"FirstText", "SecondText"};
    for (int i = 0; i < 2; i++) {
        const Deed& deed = deeds[std::size_t(tab)][std::size_t(i)];
        row.Show(buttons[i], deed.name);
        if (!deed.name) continue;
        row.Say(texts[i], Localization::Localize(deed.name));
        row.OnTap(buttons[i], [this, one, &deed] {
            auto go = [self = Ref(this), one, &deed] {
                if (self) self->StartTask(self->Work(self->Do(deed.run(one))));
            };
            if (tab != FRIEND) return go();
            auto question = Localization::Localize("Remove {0} from your friends?");
            DynamicYesNoConfirmationScreen::Ask(Format(question, EscapeTags(one.name)), go);
        });
    }
}

Task FriendListScreen::Do(TaskOf<Answer> deed) {
    if (co_await std::move(deed)) co_await Reload();
}
