// The tower of despair, floor by floor: one free entry a day, then entries cost tickets.
#include "engine/core/ClassInfo.h"
#include "sandbox/core/Monsters.h"
#include "sandbox/core/Tables.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/flow/SamplePlayers.h"
#include "sandbox/flow/Villagers.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"
#include "sandbox/modes/Entry.h"

namespace sandbox {

constexpr int badRequest = -10, ticket = 734;

struct TowerRecord {  // stored by the character's number
    std::string name;
    int floor = 0;  // the highest floor that was won
};
RECORD(TowerRecord, name, floor)

static void Record(Store& store, const Character& character) {
    store.Put(std::to_string(character.number), TowerRecord{character.name, Counters::Of(store, character)["tower"]});
}
FURNISH(rich) { Record(store, character); }
FURNISH(traveller) { Record(store, character); }

// Returns all players and the invented characters (villagers), the highest floor first. Villagers have won one floor
// for every 6 levels above 20.
static std::vector<TowerRecord> RankedRecords(Store& store) {
    constexpr int levelOfFloorZero = 20, levelsPerFloor = 6;
    auto ranked = store.All<TowerRecord>();
    std::erase_if(ranked, [&store](auto& one) { return !Players::FindByName(store, one.name); });  // deleted characters
    for (auto& villager : Villagers::All(store))
        ranked.push_back({villager.name, std::max(0, (villager.level - levelOfFloorZero) / levelsPerFloor)});
    std::ranges::stable_sort(ranked, std::greater(), &TowerRecord::floor);
    return ranked;
}

SCRIPT("DespairTower/ranking", "despairTowerRanking") {
    constexpr std::size_t shown = 3;
    const Character character = Players::CharacterInPlay(call, Players::Of(call));
    const int usedEntries = Counters::Of(call.store, character)["today/tower"];
    call.answer["freeCount"] = std::max(0, freeDungeonEntriesPerDay - usedEntries);
    auto ranked = RankedRecords(call.store);
    ranked.resize(shown);  // missing ones are told with an empty name
    call.answer["list"] = Json::Array();
    for (auto& one : ranked) {
        Json row;
        row["PlayerCharacterName"] = one.name;
        row["stage"] = one.floor;
        call.answer["list"].Add(std::move(row));
    }
}

SCRIPT("DespairTower/useItemAndMonsterInfo", "useItemAndMonsterInfo") {
    constexpr int tooFewTickets = -74;
    Deal deal(call);
    int floor = call.Number("stage");
    if (floor != deal.counters["tower"] + 1) call.Refuse(badRequest);
    int& entries = deal.counters["today/tower"];
    entries++;
    if (entries > freeDungeonEntriesPerDay) {
        if (!deal.OwnedCount(ticket)) call.Refuse(tooFewTickets);
        deal.Use(ticket, 1);
    }
    Entry::Begin(call, deal.character, "despair", floor);
    deal.SaveAndAnswer(MaterialBag);
    call.answer["monsterList"].Add(SingleMonsterToJson(TowerMonster(floor)));
}

SCRIPT("DespairTower/rewardProcess", "rewardProcess") {
    enum Column { Floor, Rewards };
    enum RewardColumn { Kind, Name, Count };
    static const engine::JSONNode floors = ReadTopicTables("dungeons")["DespairTowerRewardList"];
    constexpr double minFightSeconds = 1;
    Deal deal(call);
    int floor = call.Number("stage");
    if (floor < 1 || floor >= floors.Count() || Entry::End(call, deal.character, "despair", floor) < minFightSeconds)
        call.Refuse(badRequest);
    const engine::JSONNode rewards = floors[floor][Rewards];
    for (int i = 0; i < rewards.Count(); i++)
        deal.Give(rewards[i][Kind].AsInt(), std::atoi(rewards[i][Count].AsText().c_str()));
    deal.counters["tower"] = floor;
    call.store.Put(std::to_string(deal.character.number), TowerRecord{deal.character.name, floor});
    deal.SaveAndAnswer(MaterialBag);
    call.answer["gold"] = deal.character.gold;
    call.answer["dia"] = deal.character.gems;
}

}  // namespace sandbox
