#include "game/core/tables/Dungeons.h"

#include "game/core/formulas/BigNumbers.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/tables/TableReader.h"

// --- The daily dungeons

std::size_t DailyDungeonInfo::Cell(int day, int grade, int difficulty) {
    if (day < 1 || day > days || grade < 1 || grade > grades || difficulty < 0 || difficulty >= difficulties)
        Fail("there is no daily dungeon " + std::to_string(day) + "/" + std::to_string(grade) + "/" +
             std::to_string(difficulty));
    return std::size_t(((day - 1) * grades + grade - 1) * difficulties + difficulty);
}
void DailyDungeonInfo::SetBasicInfo(int day, int grade, int difficulty, std::string dungeonName,
                                    std::string monsterName) {
    infos[Cell(day, grade, difficulty)] = {std::move(dungeonName), std::move(monsterName), {}};
}
void DailyDungeonInfo::AddReward(int day, int grade, int difficulty, RewardInfo reward) {
    auto& info = infos[Cell(day, grade, difficulty)];
    if (!info) Fail("a reward of a daily dungeon that there is not");
    info->rewards.Add(std::move(reward));
}
const DailyDungeonInfo::DungeonInfo* DailyDungeonInfo::GetInfo(int day, int grade, int difficulty) const {
    auto& info = infos[Cell(day, grade, difficulty)];
    return info ? &*info : nullptr;
}

using Reward = DailyDungeonInfo::RewardInfo;
constexpr AnswerField<Reward> dailyRewardFields[] = {{"Equipment_ID", &Reward::equipmentId},
                                                     {"Equipment_Name", &Reward::equipmentName},
                                                     {"Min_Quantity", &Reward::minQuantity},
                                                     {"Max_Quantity", &Reward::maxQuantity}};

static void ReadDailyDungeons(TableReader& tables) {
    auto& dungeons = GameDictionary::dailyDungeonInfo = {};
    tables.Each("DayDungen/DayDungen_Information", [&](const JSONNode& row) {
        dungeons.SetBasicInfo(row["DayID"].AsInt(), row["Grade"].AsInt(), row["Battle_Type"].AsInt(),
                              row["Dungen_Name"].ToString(), row["Monster_Name"].ToString());
    });
    tables.Each("DayDungen/DayDungen_Reward", [&](const JSONNode& row) {
        dungeons.AddReward(row["DayID"].AsInt(), row["Grade"].AsInt(), row["Battle_Type"].AsInt(),
                           TableReader::Record(row, dailyRewardFields));
    });
}

// --- Dungeons for parties, for equipment, and the tower

constexpr AnswerField<ItemDesc> cooperativeRewardFields[] = {
    {"Equipment_Name", &ItemDesc::name}, {"count_", &ItemDesc::count}, {"Inventory_Type_ID", &ItemDesc::inventoryType}};
constexpr AnswerField<ItemDesc> equipmentRewardFields[] = {{"Equipment_Name", &ItemDesc::name},
                                                           {"count_", &ItemDesc::count},
                                                           {"Inventory_Type_ID", &ItemDesc::inventoryType},
                                                           {"Equipment_Level", &ItemDesc::equipmentLevel},
                                                           {"equipmentId", &ItemDesc::equipmentId},
                                                           {"gender", &ItemDesc::gender}};

using Cooperative = CooperativeDungeonData;
constexpr AnswerField<Cooperative> cooperative[] = {{"idx", &Cooperative::id},
                                                    {"maxPlayer", &Cooperative::minPlayer},
                                                    {"companionLimit", &Cooperative::limitCompanionCount},
                                                    {"needItem", &Cooperative::needItemId},
                                                    {"needItemCount", &Cooperative::needItemCount}};

using Equipment = EquipmentDungeonData;
constexpr AnswerField<Equipment> equipment[] = {{"idx", &Equipment::dungeonId},
                                                {"modType", &Equipment::modType},
                                                {"difficulty", &Equipment::difficulty},
                                                {"needItem", &Equipment::needItemId},
                                                {"needItemCount", &Equipment::needItemCount}};

constexpr AnswerField<DespairTowerRewadData> towerRewardFields[] = {
    {"equipmentId", &DespairTowerRewadData::equipmentid}, {"itemCount", &DespairTowerRewadData::itemCount}};

static List<ItemDesc> WithoutDuplicates(const List<ItemDesc>& rewards) {
    List<ItemDesc> different;
    for (auto& reward : rewards)
        if (!different.Contains(reward)) different.Add(reward);
    return different;
}

static CooperativeDungeonData ReadCooperativeDungeon(const JSONNode& row) {
    auto dungeon = TableReader::Record(row, cooperative);
    dungeon.limitedTime = TimeSpan::Parse(row["limitedTime"].ToString());
    dungeon.monsterRegenTime = TimeSpan::Parse(row["monsterRegenTime"].ToString());
    dungeon.playerRespawnTime = TimeSpan::Parse(row["playerRespawnTime"].ToString());
    dungeon.toLobbyTime = TimeSpan::Parse(row["lobbyTime"].ToString());
    dungeon.rewardList = WithoutDuplicates(TableReader::Records(row["rewardList"], cooperativeRewardFields));
    return dungeon;
}

// --- Monsters of the stages

static void ReadStageBoss(const JSONNode& row) {
    using Names = MonsterNames;
    std::string name = row["Monster_Name"].Value();
    Names::StageBossList.Add(name);
    if (row["isAttackSolo"].AsInt() == 1) Names::AttackSolo.Add(name);
    int skills = row["SkillCount"].AsInt();
    Names::bossSkillCounts[name] = skills >= 1 && skills <= 4 ? skills : 0;
}

// --- The boxes of the boss raid

static BoxRewardInfo ReadRewardBox(const JSONNode& ranking, bool cleared) {
    JSONNode items = ranking["itemList"];
    BoxRewardInfo box{.isFailed = !cleared, .count = items.Count(), .boxGetRank = ranking["ranking"].AsInt()};
    box.boxName = ranking["rewardEqName"].ToString();
    constexpr bool isUseColor = true;
    for (int i = 0; i < items.Count(); i++) {
        box.itemCountStr.Add(GameFormulas::DetailWindowDamageViewType(items[i]["itemCount"].AsDouble(), isUseColor));
        box.itemImage.Add(items[i]["equipmentName"].ToString());
        box.itemType.Add(items[i]["inventoryType"].AsInt());
    }
    return box;
}

static void ReadRaidBoss(const JSONNode& row) {
    List<BoxRewardInfo> boxes;
    JSONNode clears = row["clearList"];
    for (int c = 0; c < clears.Count(); c++) {
        JSONNode rankings = clears[c]["rankingList"];
        for (int k = 0; k < rankings.Count(); k++)
            boxes.Add(ReadRewardBox(rankings[k], clears[c]["isClear"].AsInt() == 1));
    }
    GameInformation::BossRewardData[row["name"].ToString()] = boxes;
}

static void ReadMapNames(TableReader& tables) {
    MapNames::ALLMAPNAMES.clear();
    MapNames::ALLMAPDESC.clear();
    // A damaged row also gets an entry, because maps are found by their place in the list.
    tables.Each("MapInfo", [](const JSONNode& row) {
        auto &name = MapNames::ALLMAPNAMES.emplace_back(), &description = MapNames::ALLMAPDESC.emplace_back();
        name = row["Stage_Name"].ToString();
        description = row["Stage_Desc"].ToString();
    });
}

static void ReadMonsterNames(TableReader& tables) {
    for (auto* names : {&MonsterNames::NewMonsterList, &MonsterNames::StageBossList, &MonsterNames::AttackSolo})
        names->clear();
    MonsterNames::bossSkillCounts = {{"OccupationPlayer", 4}};  // a player as a monster: no table of the server has him
    tables.Each("MonsterName",
                [](const JSONNode& row) { MonsterNames::NewMonsterList.Add(row["Monster_Name"].Value()); });
    tables.Each("BossMonster", ReadStageBoss);
}

void GameDictionary::ReadDungeons(TableReader& tables) {
    ReadDailyDungeons(tables);
    cooperativeDungeonDatas.clear();
    tables.Each("cooperativeMission",
                [](const JSONNode& row) { cooperativeDungeonDatas.Add(ReadCooperativeDungeon(row)); });
    equipmentDungeonDatas.clear();
    tables.Each("equipmentDungeonList", [](const JSONNode& row) {
        auto& dungeon = equipmentDungeonDatas.emplace_back(TableReader::Record(row, equipment));
        dungeon.rewardList = WithoutDuplicates(TableReader::Records(row["rewardList"], equipmentRewardFields));
    });
    despairTowerDatas.clear();
    tables.Each("DespairTowerRewardList", [](const JSONNode& row) {
        despairTowerDatas.Add({row["stage"].AsInt(), TableReader::Records(row["rewardList"], towerRewardFields)});
    });

    ReadMapNames(tables);
    ReadMonsterNames(tables);
    GameInformation::BossRewardData.clear();
    tables.Each("bossRaidRewardList", ReadRaidBoss);
}

std::string MapNames::GetMapNames(int mapNumber) {
    constexpr int chaosGate = 3000;
    if (mapNumber == chaosGate) return "Chaos Gate";
    return mapNumber >= 0 && mapNumber < ALLMAPNAMES.Count() ? ALLMAPNAMES[mapNumber] : "Forbidden Forest";
}
