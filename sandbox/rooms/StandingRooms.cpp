#include "sandbox/rooms/StandingRooms.h"

#include "engine/data/Json.h"
#include "sandbox/core/Monsters.h"
#include "sandbox/core/Tables.h"
#include "sandbox/items/LevelCurve.h"

namespace sandbox {

using namespace engine;

// Returns a raid boss's stats as JSON. He has enough health for a room full of players, but each player survives
// several of his blows. A skill's ratio applies to the damage that gets through armour. The two strongest bosses have
// half the health, because otherwise, two friends would need all evening for one of them.
static std::string BossStats(const std::string& boss, double level) {
    constexpr double difficultyFactor = .63, levelOfStrongest = 110;
    const double healthFactor = level < levelOfStrongest ? 60 : 30;
    static constexpr std::pair<const char*, double> skills[] = {
        {"AOE_Ratio", 1.5}, {"Skill1_Ratio", 1.2}, {"Skill2_Ratio", 1.3}, {"Skill3_Ratio", 1.4}};
    Json stats = SingleMonsterToJson({.name = boss,
                                      .level = level,
                                      .size = healthFactor / difficultyFactor,
                                      .isBoss = true,
                                      .difficultyFactor = difficultyFactor});
    JSONNode read = JSONNode::Parse(stats.Text());
    const double absorbed = LevelCurve::Defense(LevelCurve::TypicalPlayerArmorStrength(level));  // by armour
    const double blow = std::max(1., (read["Attack_Min"].AsDouble() + read["Attack_Max"].AsDouble()) / 2);
    const double damage = std::max(0., blow - absorbed);
    for (auto [name, ratio] : skills) stats[name] = (absorbed + ratio * damage) / blow;
    return stats.Text();
}

void AddStandingRooms(RoomServerCore& core) {
    JSONNode list = ReadTable(TablesFolder() / "../rooms/standing_rooms.json");
    for (int i = 0; i < list.Count(); i++) {
        JSONNode row = list[i];
        core.AddStandingRoom(row["name"].AsText(), [row] {
            std::string boss = row["Boss"].AsText();
            return RoomOptions{.limit = row["limit"].AsInt(),
                               .props = {{"Type", row["Type"].AsText()},
                                         {"RankType", row["RankType"].AsInt()},
                                         {"Boss", boss},
                                         {"Level", row["level"].AsInt()},
                                         {"Numbers", BossStats(boss, row["level"].AsDouble())}}};
        });
    }
}

}  // namespace sandbox
