// The ways to fight and what they give: dungeons, the tower, raids; the names of maps and monsters.
#pragma once
#include <array>

#include "engine/data/Format.h"
#include "game/core/Game.h"

class DailyDungeonInfo {
public:
    struct RewardInfo {
        int equipmentId = 0;
        std::string equipmentName;
        int minQuantity = 0, maxQuantity = 0;
    };
    struct DungeonInfo {
        std::string dungeonName, monsterName;
        List<RewardInfo> rewards;
    };
    static constexpr int days = 6, grades = 1, difficulties = 3;

    // Day and grade count from 1, difficulty from 0.
    void SetBasicInfo(int day, int grade, int difficulty, std::string dungeonName, std::string monsterName);
    void AddReward(int day, int grade, int difficulty, RewardInfo reward);
    const DungeonInfo* GetInfo(int day, int grade, int difficulty) const;  // null if there is no such dungeon

private:
    static std::size_t Cell(int day, int grade, int difficulty);
    std::array<std::optional<DungeonInfo>, days * grades * difficulties> infos;
};

struct ItemDesc {
    std::string name;
    int count = 0, inventoryType = 0, equipmentLevel = 0, equipmentId = 0, gender = 0;
    bool operator==(const ItemDesc&) const = default;
};

struct CooperativeDungeonData {
    int id = 0;
    TimeSpan limitedTime, monsterRegenTime, playerRespawnTime, toLobbyTime;
    int minPlayer = 0, limitCompanionCount = 0, needItemId = 0, needItemCount = 0;
    List<ItemDesc> rewardList;
};

struct EquipmentDungeonData {
    int dungeonId = 0, modType = 0, difficulty = 0, equipmentLevle = 0, needItemId = 0, needItemCount = 0;
    List<ItemDesc> rewardList;
};

struct DespairTowerRewadData {
    int equipmentid = 0;
    std::string itemCount;
};
struct DespairTowerData {
    int stage = 0;
    List<DespairTowerRewadData> despairTowerRewadDatas;
};

struct MapNames {  // names and descriptions of maps, by number from 0
    static inline List<std::string> ALLMAPNAMES, ALLMAPDESC;
    static std::string GetMapNames(int mapNumber);  // 3000 is the chaos gate
};

struct MonsterNames {
    static inline List<std::string> NewMonsterList;  // monsters of the stages
    static inline List<std::string> StageBossList;
    static inline std::map<std::string, int> bossSkillCounts;
    // Bosses that only use their first attack. No code reads this list, because the monsters' .ui file says the same.
    static inline List<std::string> AttackSolo;
};

namespace GameDictionary {

inline DailyDungeonInfo dailyDungeonInfo;
inline const DailyDungeonInfo::DungeonInfo* GetDailyDungeonInfo(int day, int grade, int difficulty) {
    return dailyDungeonInfo.GetInfo(day, grade, difficulty);
}
inline List<CooperativeDungeonData> cooperativeDungeonDatas;
inline List<EquipmentDungeonData> equipmentDungeonDatas;
inline List<DespairTowerData> despairTowerDatas;

}  // namespace GameDictionary

namespace GameInformation {
inline CooperativeDungeonData curCooperativeDungeonData;  // the temple that the player has chosen
}
