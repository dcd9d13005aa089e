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

// Invented characters (villagers) who are strong enough for the mission are in its ranking, too, as pairs.
static std::vector<TempleRecord> VillagersRecords(Store& store, int mission) {
    constexpr double slowestSeconds = 540;  // each level above the monsters' saves one
    const int monsterLevel = 20 + 8 * mission;
    const auto villagers = Villagers::All(store);  // the lowest level first
    std::vector<TempleRecord> records;
    for (std::size_t i = 1; i < villagers.size(); i += 2) {
        const Character &weaker = villagers[i - 1], &stronger = villagers[i];
        const int levelsAbove = weaker.level - monsterLevel;
        if (levelsAbove >= 0) records.push_back({mission, {stronger.name, weaker.name}, slowestSeconds - levelsAbove});
    }
    return records;
}

// Returns the mission's parties, the fastest first. Those whose members were all deleted are left out.
static std::vector<TempleRecord> RankedRecords(Store& store, int mission) {
    auto exists = [&store](const std::string& name) { return Players::FindByName(store, name).has_value(); };
    auto ranked = store.All<TempleRecord>();
    std::erase_if(ranked, [mission, exists](const TempleRecord& one) {
        return one.mission != mission || std::ranges::none_of(one.party, exists);
    });
    for (auto& pair : VillagersRecords(store, mission)) ranked.push_back(pair);
    std::ranges::stable_sort(ranked, {}, &TempleRecord::seconds);
    return ranked;
}

SCRIPT("CooperativeDungeon/ranking", "cooperativeDungeonRanking") {
    constexpr std::size_t shown = 5;
    Players::RefuseUnlessSignedIn(call);
    const auto ranked = RankedRecords(call.store, RequestedMission(call));
    call.answer["list"] = Json::Array();
    for (std::size_t i = 0; i < std::min(shown, ranked.size()); i++) {
        Json row;
        for (auto& name : ranked[i].party) row["names"].Add(name);
        row["seconds"] = int(ranked[i].seconds);
        call.answer["list"].Add(std::move(row));
    }
}

struct MissionEntry {  // what each member needs to enter a mission
    int mission, ticket, ticketCount;
    std::string counter;  // the name of the counter of a member's entries today
};
static MissionEntry EntryInto(int mission) {
    enum Column { Ticket = 7, TicketCount };
    const engine::JSONNode row = Missions()[mission];
    return {.mission = mission,
            .ticket = row[Ticket].AsInt(),
            .ticketCount = row[TicketCount].AsInt(),
            .counter = "today/dungeon/" + std::to_string(mission)};
}

constexpr int canEnter = 1;
static int EntryCode(Guest& member, const MissionEntry& entry) {  // `canEnter`, or why he can't
    constexpr int tooFewTickets = -74, noEntriesLeft = -689;
    if (member.counters[entry.counter] >= templeEntriesPerDay) return noEntriesLeft;
    if (member.OwnedCount(entry.ticket) < entry.ticketCount) return tooFewTickets;
    return canEnter;
}

static void PayForAll(Store& store, std::vector<Guest>& members, const MissionEntry& entry) {
    for (auto& member : members) {
        Belongings::Take(member.own.materials, entry.ticket, entry.ticketCount);
        member.Save(store);
        PartyFee::Keep(store, member.character, {{{{entry.ticket, entry.ticketCount}}}, "temple", entry.mission});
    }
    const Guest& leader = members.front();
    PartyFee::CountAsOwnPayment(store, leader.character);
}

// The party's leader starts a mission. Answers with what each member can pay and how many entries he has left.
SCRIPT("UpdatePlayerData_SP/Player_Stamina/cooperative_useitem", "cooperative_useitem") {
    constexpr bool wholeParty = true;
    const MissionEntry entry = EntryInto(RequestedMission(call));
    auto members = Guest::Of(call, wholeParty);
    const bool canAllEnter =
        std::ranges::all_of(members, [&entry](Guest& member) { return EntryCode(member, entry) == canEnter; });
    for (auto& member : members) {
        const int entriesLeft = templeEntriesPerDay - member.counters[entry.counter];
        Json row;
        row["name"] = member.character.name;
        row["returnValue"] = EntryCode(member, entry);
        row["leftCount"] = canAllEnter ? entriesLeft - 1 : entriesLeft;  // this one is taken when the fight begins
        call.answer["resultList"].Add(std::move(row));
    }
    if (canAllEnter) PayForAll(call.store, members, entry);
}

}  // namespace sandbox
