// The castle gate: anybody may defend it as often as he likes, a few runs a day pay, and each week has its best.
#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "sandbox/flow/Progress.h"
#include "sandbox/flow/Purse.h"
#include "sandbox/flow/Villagers.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/modes/Entry.h"
#include "sandbox/modes/Gate.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

struct ChaosRecord {  // by the character's number
    int number = 0, level = 1, points = 0;
    std::string name;
    std::int64_t week = 0;
};
RECORD(ChaosRecord, number, level, points, name, week)

struct ChaosWeek {
    std::int64_t week = 0, seen = 0;  // its own, and what the clock said last: it can be wrong for a while
};
RECORD(ChaosWeek, week, seen)

constexpr int badRequest = -10;
constexpr int opensAfter = 3 * Progress::stagesOfAMap + 8;
constexpr int paidRuns = 2;                    // a day
constexpr const char* bought = "gate/bought";  // runs that still pay, beside the day's

namespace {

std::int64_t ByTheClock() {  // from Wednesday to Wednesday; the first day of all was a Thursday
    constexpr std::int64_t aDay = 86'400'000, thursday = 4, wednesday = 3;
    return (engine::DateTime::Now().milliseconds / aDay + thursday - wednesday) / 7;
}

std::vector<ChaosRecord> Ranked(Store& store, std::int64_t week) {
    constexpr int least = 40, luck = 50;
    auto ranked = store.All<ChaosRecord>();
    std::erase_if(ranked, [&](auto& one) {
        return one.week != week || !one.points || !Players::Known(store, one.name, one.number);
    });
    for (auto& villager : Villagers::All(store)) {
        if (villager.stage < opensAfter) continue;
        int points = least + villager.level + int((villager.number * 7 + week * 11) % luck);
        ranked.push_back({villager.number, villager.level, points, villager.name, week});
    }
    std::ranges::stable_sort(ranked, std::greater(), &ChaosRecord::points);
    return ranked;
}

// The week that runs. Whoever asks first in a new one brings the last one's best their diamonds.
std::int64_t Week(Store& store) {
    constexpr int diamonds[] = {200, 150, 100, 50, 45, 40, 35, 30, 25, 20};
    std::int64_t now = ByTheClock();
    ChaosWeek last = store.Get<ChaosWeek>("").value_or(ChaosWeek{now, now});
    bool ends = now > last.seen && now != last.week;
    ChaosWeek runs{ends ? now : last.week, now};
    store.Put("", runs);
    if (!ends) return runs.week;
    auto best = Ranked(store, last.week);
    for (std::size_t place = 0; place < std::min(best.size(), std::size(diamonds)); place++)
        if (auto who = Players::ByName(store, best[place].name))
            Mails::Send(store, *who,
                        {.title = "Chaos gate", .text = "For your place.", .parcel = {{{Gems, diamonds[place]}}}});
    return runs.week;
}

void TellRanks(ScriptCall& call, int number, bool all) {
    constexpr std::size_t shown = 100;
    auto ranked = Ranked(call.store, Week(call.store));
    call.answer["myRank"] = Json::Object();
    if (all) call.answer["ranking"] = Json::Array();
    for (std::size_t i = 0; i < ranked.size(); i++) {
        Json row;
        row["Player_Name"] = ranked[i].name, row["Rank"] = int(i) + 1, row["Point"] = ranked[i].points;
        row["Player_Level"] = ranked[i].level;
        if (ranked[i].number == number) call.answer["myRank"] = row;
        if (all && i < shown) call.answer["ranking"].Add(std::move(row));
    }
}

}  // namespace

void EnterGate(ScriptCall& call) {
    constexpr int closed = -145, diamonds = 30, runs = 10;
    Deal deal(call);
    if (deal.character.stage < opensAfter) call.Refuse(closed);
    if (call.Number("infinityMode")) deal.Pay(0, diamonds), deal.counters[bought] += runs;
    deal.Tell();
    call.answer["Gem"] = deal.character.gems;
}

SCRIPT("ChaosGate/renew_ChaosGateStart", "chaosgateStart") {
    Deal deal(call);
    deal.counters["today/gate"]++;
    Entry::Begin(call, deal.character, "gate");
    deal.Tell();
}

SCRIPT("ChaosGate/renew_ChaosGateClear", "chaos_clear") {
    constexpr int stardust = 610, killsASecond = 5, pointsOfAKill = 5, killsOfAWave = 5, wavesToLulu = 5;
    constexpr double wavesOfAClear = 10;
    Deal deal(call);
    double lasted = Entry::End(call, deal.character, "gate");
    int kills = call.Number("kill"), points = call.Number("point");
    if (!lasted || kills < 0 || points < 0) call.Refuse(badRequest);
    kills = std::min(kills, int(std::min(lasted, 3600.)) * killsASecond),
    points = std::min(points, pointsOfAKill * kills);
    int waves = kills / killsOfAWave;
    std::int64_t week = Week(call.store);  // a run can end in the next one: its points replace the last one's
    double crowned = call.Number("lulu") == 1 ? 1 : 0;  // whoever has caught her gets a clear more

    ChaosRecord own = call.store.Get<ChaosRecord>(std::to_string(deal.character.number)).value_or(ChaosRecord());
    own = {deal.character.number, deal.character.level, std::max(own.week == week ? own.points : 0, points),
           deal.character.name, week};
    call.store.Put(std::to_string(own.number), own);

    bool pays = deal.counters["today/gate/paid"] < paidRuns;
    if (pays)
        deal.counters["today/gate/paid"]++;
    else if ((pays = deal.counters[bought] > 0))
        deal.counters[bought]--;
    call.answer["reward_info"] = Json::Array();
    if (int count = waves / int(wavesOfAClear); pays && waves) {
        constexpr int toldAs = 3;
        Earn(deal.character.gold, Clears(waves / wavesOfAClear + crowned).For(deal.character).count);
        if (count) {
            deal.Give(stardust, count);
            Json row;
            row["Reward_No"] = toldAs, row["EquipmentName"] = Catalogue::Find(Catalogue::Materials(), stardust)->name;
            row["Quantity"] = count;
            call.answer["reward_info"].Add(std::move(row));
        }
    }
    call.answer["LuLu"] = waves >= wavesToLulu ? "true" : "false";
    deal.Tell(MaterialBag);
}

SCRIPT("ChaosGate/renew_ChaosGateLoadData", "chaosgateLoadData") {
    Character character = Players::Playing(call, Players::Of(call));
    Counters counters = Counters::Of(call.store, character);
    call.answer["dateString"] = engine::DateTime::Now().ToString("yyyy-MM-dd HH:mm:ss");
    call.answer["paidRuns"] = std::max(0, paidRuns - counters["today/gate/paid"]) + counters[bought];
    TellRanks(call, character.number, true);
}
SCRIPT("ChaosGate/renew_ChaosGateMyRanking", "chaos_my_ranking") {
    TellRanks(call, Players::Playing(call, Players::Of(call)).number, false);
}
SCRIPT("ChaosGate/renew_ChaosGateRanking", "chaos_ranking") {
    TellRanks(call, Players::Playing(call, Players::Of(call)).number, true);
}

}  // namespace sandbox
