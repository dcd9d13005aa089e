// The castle gate: players may defend it as often as they like, but only a few runs a day are rewarded. There is a
// ranking for each week.
#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "sandbox/flow/Money.h"
#include "sandbox/flow/Progress.h"
#include "sandbox/flow/Villagers.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/modes/Entry.h"
#include "sandbox/modes/Gate.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

struct ChaosRecord {  // stored by the character's number
    int number = 0, level = 1, points = 0;
    std::string name;
    std::int64_t week = 0;
};
RECORD(ChaosRecord, number, level, points, name, week)

struct ChaosWeek {
    // `week`: the ranking's week. `seen`: the week at the last check, so that no week ends twice when the clock was
    // wrong for a while.
    std::int64_t week = 0, seen = 0;
};
RECORD(ChaosWeek, week, seen)

constexpr int badRequest = -10, closed = -145;
constexpr int opensAfterStage = 3 * Progress::stagesPerMap + 8;
constexpr int paidRuns = 2;                    // runs with a reward on each day
constexpr const char* bought = "gate/bought";  // counter of bought runs that are still rewarded

namespace {

std::int64_t WeekByClock() {  // weeks begin on Wednesday; the first day of 1970 was a Thursday
    constexpr std::int64_t millisecondsPerDay = 86'400'000, thursday = 4, wednesday = 3;
    return (engine::DateTime::Now().milliseconds / millisecondsPerDay + thursday - wednesday) / 7;
}

std::vector<ChaosRecord> RankedRecords(Store& store, std::int64_t week) {
    constexpr int minPoints = 40, pointsByLuck = 50;  // of invented characters (villagers); other ones each week
    auto ranked = store.All<ChaosRecord>();
    std::erase_if(ranked, [&](auto& one) {
        return one.week != week || !one.points || !Players::FindByNameAndNumber(store, one.name, one.number);
    });
    for (auto& villager : Villagers::All(store)) {
        if (villager.stage < opensAfterStage) continue;
        int points = minPoints + villager.level + int((villager.number * 7 + week * 11) % pointsByLuck);
        ranked.push_back({villager.number, villager.level, points, villager.name, week});
    }
    std::ranges::stable_sort(ranked, std::greater(), &ChaosRecord::points);
    return ranked;
}

// Returns the ranking's week. Before that, the first call in a new week ends the last one: its best players get their
// diamonds by letter.
std::int64_t EndLastWeekIfOver(Store& store) {
    constexpr int diamonds[] = {200, 150, 100, 50, 45, 40, 35, 30, 25, 20};
    std::int64_t now = WeekByClock();
    ChaosWeek last = store.Get<ChaosWeek>("").value_or(ChaosWeek{now, now});
    const bool isOver = now > last.seen && now != last.week;  // not again if the clock was set back meanwhile
    const ChaosWeek current{isOver ? now : last.week, now};
    store.Put("", current);
    if (!isOver) return current.week;
    auto best = RankedRecords(store, last.week);
    for (std::size_t place = 0; place < std::min(best.size(), std::size(diamonds)); place++)
        if (auto who = Players::FindByName(store, best[place].name))
            Mails::Send(
                store, *who,
                {.title = "Chaos gate", .text = "Your rank earned you this!", .parcel = {{{Gems, diamonds[place]}}}});
    return current.week;
}

Json RankToJson(const std::vector<ChaosRecord>& ranked, std::size_t index) {
    Json row;
    row["Player_Name"] = ranked[index].name;
    row["Rank"] = int(index) + 1;
    row["Point"] = ranked[index].points;
    row["Player_Level"] = ranked[index].level;
    return row;
}

void AnswerWithOwnRank(ScriptCall& call, const std::vector<ChaosRecord>& ranked, int number) {
    auto own = std::ranges::find(ranked, number, &ChaosRecord::number);
    call.answer["myRank"] =
        own == ranked.end() ? Json::Object() : RankToJson(ranked, std::size_t(own - ranked.begin()));
}

void AnswerWithRanking(ScriptCall& call, int number) {
    constexpr std::size_t maxRanks = 100;
    auto ranked = RankedRecords(call.store, EndLastWeekIfOver(call.store));
    AnswerWithOwnRank(call, ranked, number);
    call.answer["ranking"] = Json::Array();
    for (std::size_t i = 0; i < std::min(ranked.size(), maxRanks); i++)
        call.answer["ranking"].Add(RankToJson(ranked, i));
}
}  // namespace

void PayGateEntry(ScriptCall& call) {
    constexpr int diamonds = 30, runs = 10;
    Deal deal(call);
    if (deal.character.stage < opensAfterStage) call.Refuse(closed);
    if (call.Number("infinityMode")) {
        constexpr int gold = 0;
        deal.Pay(gold, diamonds);
        deal.counters[bought] += runs;
    }
    deal.SaveAndAnswer();
    call.answer["Gem"] = deal.character.gems;
}

SCRIPT("ChaosGate/renew_ChaosGateStart", "chaosgateStart") {
    Deal deal(call);
    if (deal.character.stage < opensAfterStage) call.Refuse(closed);
    deal.counters["today/gate"]++;
    Entry::Begin(call, deal.character, "gate");
    deal.SaveAndAnswer();
}

// Uses up one of the day's runs with a reward, or else a bought one. Returns false if none is left.
static bool UseRewardedRun(Counters& counters) {
    if (counters["today/gate/paid"] < paidRuns) {
        counters["today/gate/paid"]++;
        return true;
    }
    if (counters[bought] <= 0) return false;
    counters[bought]--;
    return true;
}

// Keeps the player's best run of the week.
static void KeepBestRun(Store& store, const Character& who, int points) {
    const std::int64_t week = EndLastWeekIfOver(store);  // a run counts for the week in which it ends
    const std::string key = std::to_string(who.number);
    const ChaosRecord before = store.Get<ChaosRecord>(key).value_or(ChaosRecord());
    const int bestOfWeek = before.week == week ? std::max(before.points, points) : points;
    store.Put(key, ChaosRecord{who.number, who.level, bestOfWeek, who.name, week});
}

static void RewardRun(ScriptCall& call, Deal& deal, int waves, bool hasCaughtLulu) {
    constexpr int stardust = 610;
    constexpr int rewardNumber = 3;
    constexpr int wavesPerClear = 10;                    // as many waves bring the gold of one stage, and one stardust
    const double clearsForLulu = hasCaughtLulu ? 1 : 0;  // the gold of one more stage
    AddMoney(deal.character.gold, Clears(double(waves) / wavesPerClear + clearsForLulu).For(deal.character).count);
    const int count = waves / wavesPerClear;
    if (!count) return;
    deal.Give(stardust, count);
    Json row;
    row["Reward_No"] = rewardNumber;
    row["EquipmentName"] = Catalogue::Find(Catalogue::Materials(), stardust)->name;
    row["Quantity"] = count;
    call.answer["reward_info"].Add(std::move(row));
}

SCRIPT("ChaosGate/renew_ChaosGateClear", "chaos_clear") {
    constexpr int maxKillsPerSecond = 5;
    constexpr int pointsPerKill = 5;
    constexpr int killsPerWave = 5;
    constexpr int wavesToLulu = 5;
    Deal deal(call);
    double lasted = Entry::End(call, deal.character, "gate");
    int kills = call.Number("kill"), points = call.Number("point");
    if (!lasted || kills < 0 || points < 0) call.Refuse(badRequest);
    kills = std::min(kills, int(std::min(lasted, 3600.)) * maxKillsPerSecond);
    points = std::min(points, pointsPerKill * kills);
    const int waves = kills / killsPerWave;
    KeepBestRun(call.store, deal.character, points);
    call.answer["reward_info"] = Json::Array();
    const bool isRewarded = UseRewardedRun(deal.counters);
    if (isRewarded && waves) RewardRun(call, deal, waves, call.Number("lulu") == 1);
    call.answer["LuLu"] = waves >= wavesToLulu ? "true" : "false";
    deal.SaveAndAnswer(MaterialBag);
}

SCRIPT("ChaosGate/renew_ChaosGateLoadData", "chaosgateLoadData") {
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    Counters counters = Counters::Of(call.store, character);
    call.answer["dateString"] = engine::DateTime::Now().ToString("yyyy-MM-dd HH:mm:ss");
    call.answer["paidRuns"] = std::max(0, paidRuns - counters["today/gate/paid"]) + counters[bought];
    AnswerWithRanking(call, character.number);
}
SCRIPT("ChaosGate/renew_ChaosGateMyRanking", "chaos_my_ranking") {
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    AnswerWithOwnRank(call, RankedRecords(call.store, EndLastWeekIfOver(call.store)), character.number);
}
SCRIPT("ChaosGate/renew_ChaosGateRanking", "chaos_ranking") {
    AnswerWithRanking(call, Players::CharacterInPlay(call, Players::Of(call)).number);
}

}  // namespace sandbox
