// The queue for the single boss: players without a team are matched with others who wait.
#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/figure/Outfit.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/people/LobbyPlayerScreen.h"
#include "game/items/BenchScreen.h"
#include "game/modes/singleboss/RaidTeam.h"
#include "game/modes/singleboss/SingleBoss.h"
#include "game/net/OlderRequest.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

class BossBattleReadyScreen : public BenchScreen {
public:
    Ref<Rows> slots;
    Ref<Button> startButton, readyButton, cancelButton;
    Ref<Text> searchLabel, timer;

    void Redraw() override;
    void OnBack() override;
    void OnReadyButtonClick();
    void OnStartButtonClick() { SetPhase(Phase::Starting); }
    void OnCancelButtonClick();
    void Gone(std::string name);        // a player of the same match has cancelled
    void BanishedBy(std::string name);  // a player of the same match has removed this one

private:
    // `Idle`: not in the queue. `Matched`: the player is asked whether to start. `Starting`: he has agreed.
    enum class Phase { Idle, Searching, Matched, Starting };
    enum Wish { Stay, Leave };  // what a request tells the server about the player's place in the queue
    struct Entry {
        std::string name, level;
        int picture = 0;
        std::string number;  // the player's account number
    };
    void SetPhase(Phase next) {
        phase = next;
        needsRedraw = true;
    }
    void ShowPlayers();
    void ShowPlayer(ListRow& row, const Entry& player);
    std::string StatusText() const;
    bool IsMatchedWith(const std::string& name) const;
    Task Queue();
    Task Pause();
    Task Search();
    Task AwaitStart();
    Task StartIfAllAgree();
    Task ReadSecondsLeft();
    Task Send(std::string script, Wish wish = Stay);
    Task ReadTeam();
    void SetOthers(const List<Entry>& team);
    void SendToPlayer(const std::string& name, const char* what, Values arguments = {});

    Phase phase = Phase::Idle;
    List<Entry> others;
    std::string answer;  // the server's last one; "" if the request has failed, and the player has read why
    int seconds = 0;     // how long the player has searched, or how long he may still press start
    bool mustLeaveQueue = false, mustClosePanel = false;
    bool isTimeUp = false;  // the player has not pressed start in time
    TaskHandle queue;
};
FIELDS(BossBattleReadyScreen, BenchScreen, slots, startButton, readyButton, cancelButton, searchLabel, timer)
CALLS(BossBattleReadyScreen, OnReadyButtonClick, OnStartButtonClick, OnCancelButtonClick, Gone, BanishedBy)

void BossBattleReadyScreen::Redraw() {
    ShowPlayers();
    readyButton->node->SetActive(phase == Phase::Idle);
    cancelButton->node->SetActive(phase == Phase::Searching);
    startButton->node->SetActive(phase == Phase::Matched);
    searchLabel->node->SetActive(phase != Phase::Idle || isTimeUp);
    searchLabel->text = StatusText();
    timer->node->SetActive(phase != Phase::Idle);
    timer->text = Format("{0:00}:{1:00}", seconds / 60, seconds % 60);
}

void BossBattleReadyScreen::ShowPlayers() {
    List<Entry> players{{.name = FinalUsername, .level = std::to_string(PlayerLevel), .picture = CharacterPlayer}};
    for (auto& other : others) players.Add(other);
    while (players.Count() < RaidTeam::most) players.Add({});  // free places
    slots->Show(players, [this](ListRow& row, const Entry& player) { ShowPlayer(row, player); });
}

void BossBattleReadyScreen::ShowPlayer(ListRow& row, const Entry& player) {
    const bool isFree = player.name.empty();
    row.Show("Free", isFree);
    row.Show("Who", !isFree);
    // A player in another channel can't get the message, so there is no button to remove him.
    row.Show("Banish", !isFree && phase == Phase::Matched && RaidTeam::FindInRoom(player.name));
    if (isFree) return;
    row.Say("Name", player.name);
    row.Say("Level", Localization::Level(player.level));
    row.Picture("Face", Outfit::PortraitOf(player.name, player.picture));
    row.OnTap("Banish", [this, name = player.name] { SendToPlayer(name, "BossRaidBanishedRPC"); });
    row.Show("Info", player.name != FinalUsername);
    row.OnTap("Info", [player] {
        LobbyPlayerScreen::ViewInfo({player.number, std::to_string(player.picture), player.name});
    });
}

std::string BossBattleReadyScreen::StatusText() const {
    if (phase == Phase::Idle) return Localization::Localize("Time's up. Tap Ready to search again.");
    if (phase == Phase::Searching)
        return Localization::Localize("Searching For Team") + std::string(std::size_t(seconds % 4), '.');
    bool isAlone = others.empty();
    if (phase == Phase::Starting) return Localization::Localize(isAlone ? "Connecting..." : "Waiting for selection");
    return Localization::Localize(isAlone ? "No one else is here. Start alone?" : "Everyone is here. Start?");
}

constexpr std::string_view granted = "1@";  // begins an answer that tells what was asked for

// --- The queue: one request at a time, so that no other request can arrive after the one that leaves the queue

void BossBattleReadyScreen::OnReadyButtonClick() {
    if (PartyOrders::MayEnterSoloMode() && !queue.Running()) queue = StartTask(Queue());
}

Task BossBattleReadyScreen::Queue() {
    mustLeaveQueue = mustClosePanel = isTimeUp = false;
    do {
        others.clear();
        seconds = 0;
        SetPhase(Phase::Searching);
        co_await Search();
        if (phase == Phase::Matched) co_await AwaitStart();
        // Still `Starting`: the player has agreed, but another one has not done so in time. So it searches again.
    } while (phase == Phase::Starting && !mustLeaveQueue);
    co_await Send("BossRaid/BossRaidReadyToMatch", Leave);
    others.clear();
    SetPhase(Phase::Idle);
    if (mustClosePanel) UIScreenManager::Instance()->ForceHide(ScreenName());
}

// Waits a second, or until the player leaves. If he stayed in the queue any longer, the others would see him come back.
Task BossBattleReadyScreen::Pause() {
    const double ends = Time::RealSecondsSinceStart() + 1;
    co_await Until([this, ends] { return mustLeaveQueue || Time::RealSecondsSinceStart() >= ends; });
}

Task BossBattleReadyScreen::Search() {
    while (true) {
        co_await Pause();
        if (mustLeaveQueue) co_return;
        seconds++;
        needsRedraw = true;
        co_await Connecting::CoverIfSlow(ReadTeam());
        if (answer.empty()) mustLeaveQueue = true;
        if (answer.starts_with(granted)) co_return SetPhase(Phase::Matched);
    }
}

// The team is complete. Until the time is up, the player can press start, or leave.
Task BossBattleReadyScreen::AwaitStart() {
    seconds = 15;  // until the server has told how many are left
    while (seconds > 0) {
        co_await Pause();
        if (mustLeaveQueue) co_return;
        co_await ReadSecondsLeft();     // if the others have left, the player is asked again
        if (mustLeaveQueue) co_return;  // he has left meanwhile
        const bool hasJoinedParty = phase == Phase::Starting && !PartyOrders::MayEnterSoloMode();
        if (hasJoinedParty) co_return OnCancelButtonClick();
        if (phase == Phase::Starting) co_await StartIfAllAgree();
    }
    if (mustLeaveQueue) co_return;
    const bool hasPressedStart = phase == Phase::Starting;
    const bool hasServerCountedDown = answer == "0";  // after a failed request, `seconds` is 0, too
    isTimeUp = hasServerCountedDown && !hasPressedStart;
}

Task BossBattleReadyScreen::StartIfAllAgree() {
    const bool agreesWithOthers = !others.empty();  // noted now, as they can leave during the request
    co_await Connecting::CoverIfSlow(Send("BossRaid/BossRaidStartToMatch"));
    const bool mayStart = answer.starts_with(granted);
    if (!mayStart || mustLeaveQueue) co_return;  // somebody else has not pressed start yet, or the player has left
    const std::string members = answer.substr(granted.size());
    const bool haveOthersLeft = agreesWithOthers && SingleBoss::IsAloneIn(members);
    if (haveOthersLeft)
        co_return SetPhase(Phase::Starting);  // so he searches again, and is asked before he starts alone
    int leaderLevel = PlayerLevel;
    for (auto& other : others)
        if (other.name == SingleBoss::Members(members)[0]) leaderLevel = ToIntOr0(other.level);
    SingleBoss::Go(members, leaderLevel);
    co_await Until([] { return false; });  // the next scene ends this task
}

Task BossBattleReadyScreen::ReadSecondsLeft() {
    co_await Send("BossRaid/BossRaidGetTimeToStart");
    seconds = std::atoi(answer.c_str());
    const bool mayAskForTeam = seconds > 3;  // once the time is up, asking for the team would begin a new search
    if (mayAskForTeam) co_await ReadTeam();
    needsRedraw = true;
}

Task BossBattleReadyScreen::Send(std::string script, Wish wish) {
    answer.clear();
    co_await OlderRequest::Post(script,
                                {{"uniqueValue", SingleBoss::OwnEntry()}, {"addOrDelete", std::to_string(wish)}},
                                [this](const std::string& text) { answer = text; });
}

// Asks who is in the player's team, if he has one. Others can join it until it starts.
Task BossBattleReadyScreen::ReadTeam() {
    enum { View, Name, Level, Gender, Actor, Number, partCount };  // as `Send` writes them
    constexpr int maxOthers = RaidTeam::most - 1;
    co_await Send("BossRaid/BossRaidReadyToMatch");
    if (!answer.starts_with(granted)) co_return;
    List<Entry> team;
    for (auto& text : Split(answer.substr(granted.size()), '+')) {
        List<std::string> parts = Split(text, ':');
        if (parts.Count() >= partCount && parts[Name] != FinalUsername && team.Count() < maxOthers)
            team.Add({parts[Name], parts[Level], std::atoi(parts[Gender].c_str()) ? 1 : 0, parts[Number]});
    }
    SetOthers(team);
}

// Who has agreed to start with others is asked whether to start alone if they leave.
void BossBattleReadyScreen::SetOthers(const List<Entry>& team) {
    const bool haveAllLeft = !others.empty() && team.empty();
    if (haveAllLeft && phase == Phase::Starting) phase = Phase::Matched;
    others = team;
    needsRedraw = true;
}

// --- Messages between the players of a match

bool BossBattleReadyScreen::IsMatchedWith(const std::string& name) const {
    return std::any_of(others.begin(), others.end(), [&](auto& other) { return other.name == name; });
}
void BossBattleReadyScreen::Gone(std::string name) {
    List<Entry> team = others;
    std::erase_if(team, [&](auto& other) { return other.name == name; });
    SetOthers(team);
}
void BossBattleReadyScreen::BanishedBy(std::string name) {
    if (!IsMatchedWith(name)) return;
    OnBack();
    DynamicErrorScreen::Say("You've been removed from the team.");
}
void BossBattleReadyScreen::SendToPlayer(const std::string& name, const char* what, Values arguments) {
    if (auto* player = RaidTeam::FindInRoom(name); player && myPhotonView)
        RoomClient::Game().Call(myPhotonView, what, *player, std::move(arguments));
}

void BossBattleReadyScreen::OnCancelButtonClick() {  // also called when the player joins a team
    for (auto& other : others) SendToPlayer(other.name, "BossRaidPanelResetRPC", {std::string()});
    mustLeaveQueue = true;
    Connecting::CoverUntil([self = Ref(this)] { return !self || !self->queue.Running(); });
}
void BossBattleReadyScreen::OnBack() {
    OnCancelButtonClick();
    mustClosePanel = true;  // `Queue` closes it once the server knows that the player has left
    if (!queue.Running()) BenchScreen::OnBack();
}
