// The fight against Spirit Reaver: the queue for a team, how strong he is, and the gold.
#include <algorithm>

#include "engine/data/Format.h"
#include "sandbox/Sandbox.h"
#include "sandbox/items/Deal.h"
#include "sandbox/items/LevelCurve.h"
#include "sandbox/modes/Entry.h"

namespace sandbox {

constexpr const char *mode = "single boss", *boss = "Spirit Reaver";

// --- The queue: whoever comes joins a team whose players are still asked whether to start. If there is none, four
// players begin at once; after ten seconds a player begins with those who wait, or alone.

namespace {

std::int64_t Now() { return engine::DateTime::UtcNow().milliseconds; }

struct Waiting {
    std::string name, entry;  // entry: what the others' games are told about him
    std::int64_t since = 0, lastAskTime = 0;
    int team = 0;  // 0: none yet
    bool isReady = false;
};
struct Team {
    std::int64_t until = 0;  // those who have not started by then search again
    std::string names;       // set when all members have pressed start
};

struct BossQueue {
    explicit BossQueue(EventServer&) {}
    std::map<int, Waiting> players;  // by the character's number
    std::map<int, Team> teams;
    int lastTeamNumber = 0;

    static constexpr std::size_t enough = 4;  // players for a full team
    static constexpr int noTeam = 0;

    std::vector<Waiting*> MembersOf(int team) {
        std::vector<Waiting*> members;
        for (auto& [who, one] : players)
            if (one.team == team) members.push_back(&one);
        return members;
    }
    // Returns `noTeam` if nobody is asked whether to start, or only full teams are.
    int TeamWithRoom() {
        for (auto& [number, team] : teams) {
            auto members = MembersOf(number);
            const bool isStillAsked = team.names.empty() && team.until > Now();
            const bool hasRoom = !members.empty() && members.size() < enough;
            if (isStillAsked && hasRoom && std::ranges::all_of(members, IsAsking)) return number;
        }
        return noTeam;
    }
    // Finds a team that has not started yet. If there is none, makes a new one as soon as enough players wait, or when
    // this one has waited long enough.
    void PutIntoTeam(Waiting& player) {
        constexpr std::int64_t longestWait = 10000;
        const int team = TeamWithRoom();
        if (team) {
            player.team = team;
            return AskToStart(team);
        }
        const bool hasWaitedLong = Now() - player.since >= longestWait;
        const bool doEnoughWait = MembersOf(noTeam).size() >= enough;
        if (hasWaitedLong || doEnoughWait) AskToStart(MakeTeamWith(player));
    }
    // Makes a team of this player and those who have waited longest. Returns its number.
    int MakeTeamWith(const Waiting& player) {
        auto members = MembersOf(noTeam);
        std::ranges::stable_sort(members, {}, [&player](Waiting* one) { return one == &player ? 0 : one->since; });
        members.resize(std::min(enough, members.size()));
        lastTeamNumber++;
        for (auto* member : members) member->team = lastTeamNumber;
        return lastTeamNumber;
    }
    void AskToStart(int team) {  // also those who have pressed start before a new member came
        constexpr std::int64_t timeToStart = 15000;
        for (auto* member : MembersOf(team)) member->isReady = false;
        teams[team].until = Now() + timeToStart;
    }
    static bool IsAsking(const Waiting* one) {  // a waiting game asks each second
        constexpr std::int64_t longestPause = 5000;
        return Now() - one->lastAskTime <= longestPause;
    }
    void RemoveStaleEntries() {  // removes old teams, and players whose games have stopped asking
        constexpr std::int64_t keptFor = 60000;
        std::erase_if(teams, [](auto& one) { return Now() - one.second.until > keptFor; });
        std::erase_if(players, [this](auto& one) {
            const Waiting& waiting = one.second;
            return waiting.team ? !teams.contains(waiting.team) : !IsAsking(&waiting);
        });
    }
};

BossQueue& Queue(ScriptCall& call) { return call.world.events.FeatureData<BossQueue>(); }

}  // namespace

static Character CharacterInPlay(ScriptCall& call) { return Players::CharacterInPlay(call, Players::Of(call)); }

// Returns what the other players' games are told about the player. Name and level come from the store, the other
// numbers are known only to his game. "": it has sent something else.
static std::string DescribePlayer(ScriptCall& call, const Character& who) {
    enum Part { View, Name, Level, Gender, Actor, Account, partCount };
    const engine::List<std::string> parts = engine::Split(call.Field("uniqueValue"), ':');
    if (parts.Count() != partCount) return "";
    auto number = [&parts](Part part) { return std::atoi(parts[part].c_str()); };
    return engine::Format("{0}:{1}:{2}:{3}:{4}:{5}+", number(View), who.name, who.level, number(Gender), number(Actor),
                          number(Account));
}

// The game asks this each second while the player waits. Once he has a team, the answer describes its members.
SCRIPT("BossRaid/BossRaidReadyToMatch", "") {
    Character who = CharacterInPlay(call);
    BossQueue& queue = Queue(call);
    call.plain = "0";
    const bool leavesQueue = call.Number("addOrDelete") == 1;
    if (leavesQueue) return void(queue.players.erase(who.number));
    queue.RemoveStaleEntries();
    Waiting& own = queue.players[who.number];
    const bool isNew = !own.since, hasTeamNotStarted = own.team && queue.teams[own.team].until <= Now();
    if (isNew || hasTeamNotStarted) own = {who.name, "", Now()};
    own.lastAskTime = Now();
    const std::string description = DescribePlayer(call, who);
    if (description.empty()) return;
    own.entry = description;
    if (!own.team) queue.PutIntoTeam(own);
    const bool hasStarted = own.team && !queue.teams[own.team].names.empty();
    if (!own.team || hasStarted) return;  // he still waits for others, or those who have gone ahead are no longer here
    call.plain = "1@";
    for (auto* member : queue.MembersOf(own.team)) call.plain += member->entry;
}

// The player has pressed start. Once all members of his team have, the answer has their names.
SCRIPT("BossRaid/BossRaidStartToMatch", "") {
    Character who = CharacterInPlay(call);
    BossQueue& queue = Queue(call);
    call.plain = "0";
    auto own = queue.players.find(who.number);
    if (own == queue.players.end() || !own->second.team) return;
    auto& [until, names] = queue.teams[own->second.team];
    auto members = queue.MembersOf(own->second.team);
    const bool hasStarted = !names.empty();
    const bool isTooLate = !hasStarted && until <= Now() && members.size() > 1;
    if (isTooLate) return;  // the others search again
    own->second.isReady = true;
    const bool startsNow = !hasStarted && std::ranges::all_of(members, &Waiting::isReady);
    if (startsNow)
        for (auto* one : members) names += (names.empty() ? "" : "+") + one->name;
    if (!hasStarted && !startsNow) return;  // others have not pressed start yet
    call.plain = "1@" + names;
    queue.players.erase(own);
}

SCRIPT("BossRaid/BossRaidGetTimeToStart", "") {
    Character who = CharacterInPlay(call);
    BossQueue& queue = Queue(call);
    auto own = queue.players.find(who.number);
    std::int64_t millisecondsLeft = 0;
    if (own != queue.players.end() && own->second.team) {
        own->second.lastAskTime = Now();
        millisecondsLeft = queue.teams[own->second.team].until - Now();
    }
    call.plain = std::to_string(std::max<std::int64_t>(0, (millisecondsLeft + 999) / 1000));  // rounded up
}

// --- The fight

// Recommends attack and armour. While the fight loads, the game names its room, "Ann+Ben", and makes the monsters by
// the answer. So the fight begins then, and suits the team's leader, who comes first.
SCRIPT("BossRaid/BossRaidBestInfo", "") {
    Character who = CharacterInPlay(call);
    if (!call.Field("bossValue").empty()) {
        call.plain = "0,0,0";
        return;
    }
    const std::string room = call.Field("room");
    auto leader = Players::FindByName(call.store, room.substr(0, room.find('+')));
    const double level = (leader ? *leader : who).level;
    call.plain = engine::Format("0@{0}+{1}+{2}", boss, std::llround(LevelCurve::TypicalPlayerSwordStrength(level)),
                                std::llround(LevelCurve::TypicalPlayerArmorStrength(level)));
    if (!room.empty()) Entry::Begin(call, who, mode);
}

// The player reports how his fight has ended, and names himself as in the queue. The answer has the gold that he gets.
SCRIPT("BossRaid/BossRaidEndBattle", "") {
    constexpr double stageClears = 2;  // the gold is as much as these bring
    constexpr int maxRewardsPerDay = 3;
    Deal deal(call);
    const bool isNamed = !DescribePlayer(call, deal.character).empty();
    const bool wasBegun = isNamed && Entry::End(call, deal.character, mode) > 0;
    if (!wasBegun) {
        call.plain = "-2";
        return;
    }
    const std::int64_t goldBefore = deal.character.gold;
    const bool hasWon = call.Number("battleStatus") == 0;
    if (hasWon) {
        int& wins = deal.counters["today/single boss"];
        wins++;
        if (wins <= maxRewardsPerDay) deal.GiveAll({{Clears(stageClears)}});
    }
    const std::int64_t goldWon = deal.character.gold - goldBefore;
    deal.Save();
    call.plain = "0," + std::to_string(goldWon);
}

}  // namespace sandbox
