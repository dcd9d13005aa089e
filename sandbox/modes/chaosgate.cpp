// The chaos gate: two runs a day, paid by how far they went, and a list of the week's best.
#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

constexpr int runsADay = 2, mayNotStart = -145, badRequest = -10;

struct ChaosRecord {  // by the character's number
    int number = 0, level = 1, points = 0;
    std::string name;
    std::int64_t week = 0, since = 0;  // when the run under way began; 0: none
};
RECORD(ChaosRecord, number, level, points, name, week, since)

namespace {

std::int64_t Seconds() { return engine::DateTime::UtcNow().milliseconds / 1000; }
std::int64_t Week() { return Seconds() / 86400 / 7; }

ChaosRecord Own(ScriptCall& call, const Character& character) {
    ChaosRecord own = call.store.Get<ChaosRecord>(std::to_string(character.number)).value_or(ChaosRecord());
    if (own.week != Week()) own.points = 0, own.week = Week();
    own.number = character.number, own.level = character.level, own.name = character.name;
    return own;
}

void TellRanks(ScriptCall& call, int number, bool all) {
    auto ranked = call.store.All<ChaosRecord>();
    std::erase_if(ranked, [](auto& one) { return one.week != Week() || !one.points; });
    std::stable_sort(ranked.begin(), ranked.end(), [](auto& a, auto& b) { return a.points > b.points; });
    call.answer["myRank"] = Json::Object();
    if (all) call.answer["ranking"] = Json::Array();
    for (std::size_t i = 0; i < ranked.size(); i++) {
        Json row;
        row["Player_Name"] = ranked[i].name, row["Rank"] = int(i) + 1, row["Point"] = ranked[i].points;
        row["Player_Level"] = ranked[i].level;
        if (ranked[i].number == number) call.answer["myRank"] = row;
        constexpr std::size_t shown = 100;
        if (all && i < shown) call.answer["ranking"].Add(std::move(row));
    }
}

}  // namespace

SCRIPT("ChaosGate/renew_ChaosGateStart", "chaosgateStart") {
    Deal deal(call);
    int& runs = deal.counters["today/chaosgate"];
    if (runs >= runsADay) call.Refuse(mayNotStart);
    runs++;
    ChaosRecord own = Own(call, deal.character);
    own.since = Seconds();
    call.store.Put(std::to_string(own.number), own);
    deal.Tell();
}

SCRIPT("ChaosGate/renew_ChaosGateClear", "chaos_clear") {
    constexpr int stardust = 610, killsASecond = 30, pointsOfAKill = 5, wavesToLulu = 5;
    Deal deal(call);
    ChaosRecord own = Own(call, deal.character);
    int points = call.Number("point"), kills = call.Number("kill"), wave = call.Number("wave");
    auto longest = std::int64_t(killsASecond) * (Seconds() - own.since + 1);
    if (!own.since || points < 0 || kills < 0 || kills > longest || points > pointsOfAKill * kills || wave != kills / 5)
        call.Refuse(badRequest);
    own.since = 0, own.points = std::max(own.points, points);
    call.store.Put(std::to_string(own.number), own);
    deal.character.gold += std::int64_t(points) * 10 * deal.character.level;
    call.answer["reward_info"] = Json::Array();
    if (wave) {
        deal.Give(stardust, wave);
        Json row;
        row["Reward_No"] = 1, row["EquipmentName"] = Catalogue::Find(Catalogue::Materials(), stardust)->name;
        row["Quantity"] = wave;
        call.answer["reward_info"].Add(std::move(row));
    }
    call.answer["LuLu"] = wave >= wavesToLulu ? "true" : "false";  // she comes to the next run
    deal.Tell(MaterialBag);
}

SCRIPT("ChaosGate/renew_ChaosGateLoadData", "chaosgateLoadData") {
    Character character = Players::Playing(call, Players::Of(call));
    engine::DateTime ends{(Week() + 1) * 7 * 86400 * 1000};
    call.answer["dateString"] = ends.ToString("yyyy-MM-dd");
    TellRanks(call, character.number, true);
}
SCRIPT("ChaosGate/renew_ChaosGateMyRanking", "chaos_my_ranking") {
    TellRanks(call, Players::Playing(call, Players::Of(call)).number, false);
}
SCRIPT("ChaosGate/renew_ChaosGateRanking", "chaos_ranking") {
    TellRanks(call, Players::Playing(call, Players::Of(call)).number, true);
}

}  // namespace sandbox
