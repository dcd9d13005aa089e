// The temple, which parties enter for tickets: either all members pay, or nobody. Each mission has a ranking of the
// fastest parties.
#include "sandbox/modes/Temple.h"

#include <algorithm>

#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "sandbox/battle/stage/PartyStart.h"
#include "sandbox/core/Tables.h"
#include "sandbox/flow/Villagers.h"
#include "sandbox/modes/Guests.h"

namespace sandbox {

struct TempleRecord {  // stored by mission and party
    int mission = 0;
    std::vector<std::string> party;
    double seconds = 0;
};
RECORD(TempleRecord, mission, party, seconds)

void Temple::Won(Store& store, int mission, const std::vector<std::string>& party, double seconds) {
    constexpr double minFightSeconds = 3;
    if (seconds < minFightSeconds) return;
    auto names = party;  // sorted, as it is the same party whoever leads it
    std::ranges::sort(names);
    std::string key = std::to_string(mission);
    for (auto& name : names) key += "/" + name;
    auto best = store.Get<TempleRecord>(key);
    if (!best || seconds < best->seconds) store.Put(key, TempleRecord{mission, party, seconds});
}

static const engine::JSONNode& Missions() {
    static const engine::JSONNode missions = ReadTopicTables("dungeons")["cooperativeMission"];
    return missions;
}
static int RequestedMission(ScriptCall& call) {
    constexpr int badRequest = -10;
    int mission = call.Number("idx");
    if (mission < 1 || mission >= Missions().Count()) call.Refuse(badRequest);
    return mission;
}

SCRIPT("CooperativeDungeon/ranking", "cooperativeDungeonRanking") {
    constexpr std::size_t shown = 5;
    Players::Of(call);
    const int mission = RequestedMission(call), level = 20 + 8 * mission;  // level: of the mission's monsters
    auto ranked = call.store.All<TempleRecord>();
    auto exists = [&](auto& name) { return Players::FindByName(call.store, name).has_value(); };
    std::erase_if(ranked, [&](auto& one) { return one.mission != mission || !std::ranges::any_of(one.party, exists); });
    constexpr double slowestPair = 540;           // seconds; each level above the monsters' saves one
    auto villagers = Villagers::All(call.store);  // pairs of strong invented characters are in the ranking, too
    for (std::size_t i = 1; i < villagers.size(); i += 2)
        if (int levelsAbove = villagers[i - 1].level - level; levelsAbove >= 0)
            ranked.push_back({mission, {villagers[i].name, villagers[i - 1].name}, slowestPair - levelsAbove});
    std::ranges::stable_sort(ranked, {}, &TempleRecord::seconds);
    call.answer["list"] = Json::Array();
    for (std::size_t i = 0; i < std::min(shown, ranked.size()); i++) {
        Json row;
        for (auto& name : ranked[i].party) row["names"].Add(name);
        row["seconds"] = int(ranked[i].seconds);
        call.answer["list"].Add(std::move(row));
    }
}

SCRIPT("UpdatePlayerData_SP/Player_Stamina/cooperative_useitem", "cooperative_useitem") {
    enum Column { Ticket = 7, TicketCount };
    constexpr int tooFewTickets = -74, noEntriesLeft = -689;
    int mission = RequestedMission(call);
    int ticket = Missions()[mission][Ticket].AsInt(), count = Missions()[mission][TicketCount].AsInt();
    std::string entries = "today/dungeon/" + std::to_string(mission);

    constexpr bool wholeParty = true;
    auto guests = Guest::Of(call, wholeParty);
    constexpr int canPay = 1;
    auto codeOf = [&](auto& guest) {
        if (guest.counters[entries] >= templeEntriesPerDay) return noEntriesLeft;
        return guest.OwnedCount(ticket) < count ? tooFewTickets : canPay;
    };
    const bool canAllPay = std::ranges::all_of(guests, [&](auto& guest) { return codeOf(guest) == canPay; });
    for (auto& guest : guests) {
        const int entriesLeft = templeEntriesPerDay - guest.counters[entries];
        Json row;
        row["name"] = guest.character.name;
        row["returnValue"] = codeOf(guest);
        row["leftCount"] = canAllPay ? entriesLeft - 1 : entriesLeft;  // this one is taken when the fight begins
        call.answer["resultList"].Add(std::move(row));
    }
    if (!canAllPay) return;
    for (auto& guest : guests) {
        Belongings::Take(guest.own.materials, ticket, count);
        guest.Save(call.store);
        PartyFee::Keep(call.store, guest.character, {{{{ticket, count}}}, "temple", mission});
    }
    PartyFee::Begin(call.store, guests.front().character);
}

}  // namespace sandbox
