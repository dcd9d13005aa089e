#include <gtest/gtest.h>

#include "engine/data/Json.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/records/AnswerFields.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/tables/Accessories.h"
#include "game/core/tables/Companions.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/tables/GameDictionary.h"
#include "game/core/tables/Items.h"
#include "game/core/tables/Recipes.h"
#include "game/core/tables/Shop.h"
#include "game/core/tables/TableReader.h"

using namespace GameDictionary;
using Grade = AccessoryItem::AccessoryGrade;

struct GameTables : testing::Test {
    List<std::string> errors;
    LogWatcher before = SetLogWatcher([this](bool isError, std::string_view line) {
        if (isError) errors.Add(std::string(line));
        return false;
    });
    ~GameTables() override {
        SetLogWatcher(before);
        IsLoadedAll = false;  // so that later tests load the real tables
    }

    static void Load(const std::string& json) { gameData(JSONNode::Parse(json)); }
};

TEST_F(GameTables, MayLackFieldsAndOtherAnswersMayNot) {
    struct Prize {
        int stars = 0;
        std::string name;
    };
    constexpr AnswerField<Prize> fields[] = {{"StarGrade", &Prize::stars}, {"Name", &Prize::name}};
    JSONNode answer = JSONNode::Parse(R"({"Name": null})");
    Prize prize;
    ReadFields<allowMissing>(prize, answer, fields);
    EXPECT_EQ(errors, List<std::string>());
    prize = TableReader::Record(answer, fields);
    EXPECT_EQ(prize.name, "") << "players don't read \"null\"";
    ReadFields(prize, answer, fields);
    EXPECT_EQ(errors, (List<std::string>{R"(An answer has no "StarGrade": {"Name":null})"}));
}

TEST_F(GameTables, CompanionsAreGatheredFromManyTables) {
    Load(R"({
        "EquipmentItem": [{"Equipment_ID": 401, "Equipment_Name": "Fox"}, {"Equipment_ID": 401, "Equipment_Name": "Other"}],
        "Companion_Collection": [{"Equipment_CompanionID": 401, "StarGrade_ID": 1}, {"Equipment_CompanionID": 401, "StarGrade_ID": 3}],
        "Comapnion_Stat": [{"Companion_ID": 401, "Companion_Grade_ID": 3, "HP_Max": 30.5, "CRIT_Rate_Max": "0.25"},
                           {"Companion_ID": 401, "Companion_Grade_ID": 1, "HP_Max": 10},
                           {"Companion_ID": 401, "Companion_Grade_ID": 2, "HP_Max": 99},
                           {"Companion_ID": 402, "Companion_Grade_ID": 1, "HP_Max": 50}],
        "Companion_TypeData": [{"Companion_EquipmentID": 401, "Companion_TypeID": 5, "Companion_KindID": 2}],
        "Companion_Detail": [{"Companion_ID": 401, "Companion_Skill_ID": 7}, {"Companion_ID": 999, "Companion_Skill_ID": 7}],
        "Companion_Skills": [{"Skill_ID": 7, "Skill_Name": "Bite", "Skill_Desc": "Hot.\nVery \"hot\"."}],
        "Companion_NavigationData": [{"Companion_EquipmentID": 401, "Navigation_ID": 12}]})");
    ASSERT_EQ(companionInfoList.Count(), 1);
    auto& fox = companionInfoList[0];
    EXPECT_EQ(fox.Companion_Name, "Fox");
    EXPECT_EQ(fox.Companion_Grade_ID, 3);
    EXPECT_EQ(fox.HP_Max, 30.5);
    EXPECT_EQ(fox.CRIT_Rate_Max, .25f);
    EXPECT_EQ(fox.Companion_Type_ID, 5);
    EXPECT_EQ(fox.Companion_KindID, 2);
    EXPECT_EQ(fox.Skill_Name, "Bite");
    EXPECT_EQ(fox.Skill_Desc, R"(Hot.\nVery \hot\.)");
    EXPECT_EQ(fox.Navigation_ID, 12);
}

// Undamaged rows of a damaged answer are read, and the log gets one line for each damaged table. Without some tables
// nobody can play.
TEST_F(GameTables, DamagedRowsAreLeftOut) {
    struct Case {
        const char* json;
        bool playable;
        std::function<int()> rows;
        int left;
    } cases[] = {
        {R"({"EquipmentItem": [{"Equipment_ID": 1}, null, "x", {"Equipment_ID": "two"}]})", true,
         [] { return equipmentInfoList.Count(); }, 2},
        {R"({"banEquipmentItem": [{"Equipment_Name": "Ruby"}, {"Equipment_Name": "Ruby"}, {"equipmentId": 3}, {"Equipment_Name": "Sapphire"}]})",
         true, [] { return noTradeList.Count(); }, 2},
        {R"({"cooperativeMission": [{"limitedTime": "soon"}, {"idx": 2, "limitedTime": "00:10:00", "monsterRegenTime": "00:00:05", "playerRespawnTime": "00:00:10", "lobbyTime": "00:00:30"}]})",
         true, [] { return cooperativeDungeonDatas.Count(); }, 1},
        {R"({"MapInfo": [{"Stage_Name": "Wood"}, null, {"Stage_Name": "Cave"}]})", true,
         [] { return MapNames::ALLMAPNAMES.IndexOf("Cave"); }, 2},
        {R"({"AttendanceCompensation": [null, {"Quantity": 5}]})", false, [] { return attendanceCompInfoList.Count(); },
         1},
        {R"({"Companion_Skills": {"not": "a list"}})", false, [] { return companionSkillInfoList.Count(); }, 0},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.json);
        errors.clear();
        if (one.playable)
            EXPECT_NO_THROW(Load(one.json));
        else
            EXPECT_THROW(Load(one.json), Failure);
        EXPECT_EQ(one.rows(), one.left);
        EXPECT_EQ(errors.Count(), 1);
    }
    for (const char* none : {R"({"retCode": 1})", R"({"gameData": {}})", R"({"gameData": null})"})
        EXPECT_THROW(gameData(JSONNode::Parse(none)["gameData"]), Failure) << none;
}

TEST_F(GameTables, ANewAnswerTakesThePlaceOfTheOldOne) {
    const std::string json =
        R"({"banEquipmentItem": [{"Equipment_Name": "Ruby"}], "BossMonster": [{"Monster_Name": "Titan"}],
        "Equipment_Smelting": [{"Equipment_Type": 1, "Upgrade_type": 0, "Item_Index": 5}],
        "itemNewDiscount": [{"discountType": 1}], "ItemExtraction": {"resultItem": )";
    for (const char* stones : {R"({"weapon": "A", "armor": "B"})", R"([{"weapon": "A", "armor": "B"}])"}) {
        Load(json + stones + "}}");
        EXPECT_EQ(noTradeList.Count(), 1);
        EXPECT_EQ(MonsterNames::StageBossList.Count(), 1);
        EXPECT_EQ(GetEquipmentSmeltingMaterial(1, 0, 0, 0).Count(), 1);
        EXPECT_EQ(itemExtraction.resultItemNames, (List<std::string>{"A", "B"}));
    }
    Load(R"({"EquipmentItem": []})");
    EXPECT_EQ(noTradeList.Count(), 0);
    EXPECT_FALSE(exchangeLimitedShopData);
    EXPECT_EQ(errors.Count(), 0);
}

TEST_F(GameTables, MaterialsForTheSmithAreFoundByWorkAndPlace) {
    Load(R"({"Equipment_Smelting": [
        {"Equipment_Type": 1, "Upgrade_type": 0, "Item_Index": 5, "Equipment_Name": "Ore", "Item_Need_Count": 3, "Item_position": 1, "Upgrade_Time": 4},
        {"Equipment_Type": 1, "Upgrade_type": 0, "Item_Index": 6, "Item_position": 1, "Upgrade_Time": 5}],
        "Option_Material": [{"Equipment_ID": 9, "Option_Process": 3}], "EquipmentOptionMaxLevel": 8})");
    auto found = GetEquipmentSmeltingMaterial(1, 0, 4, 1);
    ASSERT_EQ(found.Count(), 1);
    EXPECT_EQ(
        found[0].ToString(),
        "equipmentID : 5, equipmentName : Ore, count : 3, backgroundColor : 0, itemSlotPosition : 1, upgradeTime : 4");
    EXPECT_EQ(GetEquipmentSmeltingMaterial(1, 0, 4, 2).Count(), 0);
    EXPECT_THROW(GetEquipmentSmeltingMaterial(2, 0, 4, 1), Failure);
    EXPECT_EQ(optionMaterialList[0].eOptionProcess, eOptionProcess::Option_LevelUp);
    EXPECT_EQ(optionMaxLevel, 8);
}

TEST_F(GameTables, EvolutionStonesGoByKindAndGrade) {
    EXPECT_EQ(GetEvolutionStoneNameFromType(1, 6), "UnCommon Assassin Evolution Stone");
    EXPECT_EQ(GetEvolutionStoneNameFromType(7, 5), "Support Evolution Stone");
    EXPECT_EQ(GetEvolutionStoneNameFromType(8, 6), "");
    EXPECT_EQ(GetEvolutionStoneNameFromType(0, 1), "");
}

TEST_F(GameTables, AccessoriesGoByGrade) {
    Load(R"({
        "accessoryEventualityReinforceInfo": [{"Rank": 3, "Success": 80.5, "Stat_Value": 4000000000, "UpgradeGold": 7}, {"Rank": 2}],
        "accessoryUpgradeExp": [{"Rank": 0, "Exp": 10}, {"Rank": 0, "Exp": 20}, {"Rank": 7, "Exp": 1}],
        "AccessoryOptionChangeUseGold": {"1": [[{"UseGold": 100}, {"UseGold": 200}]], "2": {"6": [{"UseGold": 5000000000}]}},
        "accessoryOptionInfoList": [[{"Accessory_Rank": 0, "Accessory_Option_Type_Name": 0, "Min": 1.5, "Max": 3}],
                                    [{"Accessory_Rank": 1, "Accessory_Option_Type_Name": "Dodge"}],
                                    [{"Grade": 2, "Accessory_Option_Type_Name": "Luck"}]],
        "puzzleData": [{"id": 3, "puzzlePieceCount": 2, "itemList": [{"isOutput": 1, "starGrade": 6}, {"isOutput": 0, "starGrade": 4}]}]})");
    EXPECT_EQ(accUltimateInfoList[Grade::Legendary][0].stat, 4000000000);
    EXPECT_EQ(accUltimateInfoList[Grade::Epic].Count(), 0);
    EXPECT_FALSE(accUltimateInfoList.Contains(Grade::Unique));
    EXPECT_EQ(accExpList[Grade::Normal], 20);
    EXPECT_EQ(accExpList.Count(), 1);
    EXPECT_EQ(accOptionPriceList[Grade::Normal], (List<std::int64_t>{100, 200}));
    EXPECT_EQ(accUnlimitedOptionPriceList[Grade::Epic], List<std::int64_t>{5000000000});
    EXPECT_EQ(charAccOptionDatas[0].grade, Grade::Normal);
    EXPECT_EQ(charAccOptionDatas[0].option, AccessoryItem::ItemOptions::ATK);
    EXPECT_EQ(companionAccOptionDatas[0].option, AccessoryItem::ItemOptions::Dodge);
    EXPECT_EQ(charAccUnlimitedOptionDatas[0].grade, Grade::Rare);
    EXPECT_EQ(charAccUnlimitedOptionDatas[0].option, AccessoryItem::ItemOptions::None);

    auto& puzzle = puzzleNeedMaterials[3];
    EXPECT_EQ(puzzle.grade, 4);
    puzzle.materialCounts = {1, 0};
    EXPECT_FALSE(puzzle.IsCompletePuzzle());
    puzzle.materialCounts = {1, 2};
    EXPECT_TRUE(puzzle.IsCompletePuzzle());
    puzzle.Reset();
    EXPECT_EQ(puzzle.materialCounts, (List<int>{0, 0}));
}

TEST_F(GameTables, RaidEquipmentIsMadeAndUpgraded) {
    Load(R"({
        "RaidEquipmentExchangeList": [{"PairID": 1, "Chance": 40, "forCharGen": 1, "List": [
            {"Type": 1, "EquipmentName": "Golem Gloves"}, {"InventoryType": 5, "EquipmentName": "A", "Count": 3, "EquipmentId": 888},
            {"InventoryType": 5, "EquipmentName": "B"}, {"InventoryType": 5, "EquipmentName": "C"},
            {"InventoryType": 2, "EquipmentLevel": 110, "EquipmentId": 104, "ChNum": 0, "itemType": 2, "EquipmentType": 4},
            {"InventoryType": 2, "EquipmentLevel": 130}]}],
        "equipmentUpgradeList": [
            {"equipmentList": [121, 122], "upgradeList": [
                {"upgrade": 2, "chance": 0.25, "stat1": 1e15, "needItem": [{"equipmentId": 309, "itemCount": "5000000000"}]},
                {"upgrade": 1, "chance": 0.5, "needItem": [{"equipmentId": 889, "equipmentName": "Ash", "itemCount": 2}, {"equipmentId": 5}]}]},
            {"equipmentList": [122, 123], "upgradeList": []}]})");
    auto& recipe = createRaidEquipDatas[0];
    EXPECT_EQ(recipe.resultEquipName + recipe.material1Name + recipe.material2Name, "Golem GlovesAB");
    EXPECT_EQ(recipe.baseEquipmentLevel, 110);
    EXPECT_EQ(recipe.gender, 0);
    EXPECT_EQ(recipe.armorType, ArmorItem::ItemType::GAUNTLET);
    auto& steps = upgradeRaidEquipDatas[121];
    EXPECT_EQ(steps[0].material2Name, "Ash");
    EXPECT_EQ(steps[0].successPercent, 50);
    EXPECT_EQ(steps[1].needGold, 5000000000);
    EXPECT_EQ(raidUpgradeDatas[122][1].stat1, 1e15);
    EXPECT_EQ(raidUpgradeDatas[123].Count(), 0);
    EXPECT_EQ(errors.Count(), 1);  // 122 came twice
}

TEST_F(GameTables, CostumesCombineAndTheLimitedShopTrades) {
    Load(R"({
        "combineInfo": [{"id": 4, "type": 2, "totalCount": 2, "inputList": [{"equipmentId": 7}], "outputList": [
            {"equipmentId": 8, "grade": 3, "equipmentName": "Sunrise", "optionList": [{"optionType": 7, "optionValue": 0.1}, {"optionType": 7, "optionValue": 9}]}]}],
        "itemExchangeLimitedShopList": {"startDate": "2026-12-01 00:00:00", "endDate": "later", "list": [{"PairID": 6, "List": [
            {"Type": 0, "Count": 30, "EquipmentName": "Ticket", "InventoryType": 5},
            {"Type": 1, "Count": 1, "EquipmentName": "Crown", "Description": "Fit for a king.", "optionList": [{"optionType": 1, "optionValue": 3}]}]}]}})");
    auto& recipe = costumeCombineDatas[CostumeCombineData::CostumeType::Aura][0];
    EXPECT_EQ(recipe.possibleInputIdList, List<int>{7});
    EXPECT_EQ(recipe.outputList[0].optionDic[CostumeCombineData::CostumeOptionType::Exp], .1f);
    auto& offer = exchangeLimitedShopData->exchangeList[0];
    EXPECT_EQ(offer.material1NeedCount, 30);
    EXPECT_EQ(offer.resultEquipName + offer.resultEquipDec, "CrownFit for a king.");
    EXPECT_EQ(offer.resultOptionDatas[1], 3);
    EXPECT_EQ(exchangeLimitedShopData->endDate, DateTime());  // "later" is no date, so the shop is closed
    EXPECT_EQ(errors.Count(), 1);
}

TEST_F(GameTables, ExchangesStandInGroupsAndCategories) {
    ItemExchangeInfo book;
    book.AddNeedData(1, 10, 601, "Oak", 2, 5);
    book.AddNeedData(1, 11, 602, "Ash", 3, 5);
    book.AddNeedData(1, 12, 603, "Elm", 4, 6);
    book.AddMakeData(1, 10, 700, "Bow", 1, 5);
    EXPECT_EQ(book.GetExchangeCount(1), 2);
    EXPECT_EQ(book.GetExchangeCount(2), 0);
    EXPECT_EQ(book.GetExchangeIds(1, 0), (List<int>{10, 11}));
    EXPECT_EQ(book.GetExchangeIds(1, 1), List<int>{12});
    EXPECT_EQ(book.GetMakeData(1, 10)[0].equipmentName, "Bow");
    EXPECT_THROW(book.AddInfo(1, 13, "", 0, 0), Failure);
    EXPECT_THROW(book.AddNeedData(2, 20, 601, "Oak", 1, 6), Failure);
    EXPECT_EQ(book.categories, List<int>{1});
    book.AddNeedData(3, 30, 601, "Oak", 1, -1);
    EXPECT_EQ(book.GetExchangeIds(3, 0), List<int>{30});

    ItemExtractionInfo extraction;
    extraction.AddValue(3, 2, 5);
    extraction.AddValue(3, 2, 7);
    EXPECT_EQ(extraction.GetValue(3, 2), 5);
    EXPECT_EQ(extraction.GetValue(9, 9), 0);
    EXPECT_EQ(errors.Count(), 1);
    extraction.SetResultItemName("for weapons", "for armour");
    EXPECT_EQ(extraction.GetResultItemName(1), "for weapons");
    EXPECT_EQ(extraction.GetResultItemName(0), "for armour");
}

TEST_F(GameTables, DungeonsBossesAndBoxes) {
    Load(R"({
        "MapInfo": [{"Stage_Name": "Wood", "Stage_Desc": "Dark."}, {"Stage_Name": "Cave", "Stage_Desc": null}],
        "DayDungen": {"DayDungen_Information": [{"DayID": 6, "Grade": 1, "Battle_Type": 2, "Dungen_Name": "Well", "Monster_Name": "Slime"}],
            "DayDungen_Reward": [{"DayID": 6, "Grade": 1, "Battle_Type": 2, "Equipment_Name": "Dew", "Min_Quantity": 2, "Max_Quantity": 5}]},
        "cooperativeMission": [{"idx": 1, "maxPlayer": 2, "limitedTime": "00:15:00", "monsterRegenTime": "00:00:05", "playerRespawnTime": "00:00:10", "lobbyTime": "1.00:00:00",
            "rewardList": [{"Equipment_Name": "Ruby", "count_": 1}, {"Equipment_Name": "Ruby", "count_": 1}, {"Equipment_Name": "Ruby", "count_": 2}]}],
        "DespairTowerRewardList": [{"stage": 1, "rewardList": [{"equipmentId": 5, "itemCount": "3"}, {"equipmentId": 5, "itemCount": "3"}]}],
        "BossMonster": [{"Monster_Name": "Titan", "SkillCount": 5, "isAttackSolo": 1}, {"Monster_Name": "Kutum", "SkillCount": 4}],
        "bossRaidRewardList": [{"name": "Golem", "clearList": [
            {"isClear": 1, "rankingList": [{"ranking": 3, "rewardEqName": "Box", "itemList": [{"itemCount": 1500000, "equipmentName": "Gold", "inventoryType": 9}]}]},
            {"isClear": 0, "rankingList": [{"ranking": 9, "itemList": []}]}]}]})");
    EXPECT_EQ(MapNames::ALLMAPDESC, (List<std::string>{"Dark.", ""}));
    EXPECT_EQ(GetDailyDungeonInfo(6, 1, 2)->rewards[0].maxQuantity, 5);
    EXPECT_EQ(GetDailyDungeonInfo(1, 1, 0), nullptr);
    EXPECT_THROW(GetDailyDungeonInfo(7, 1, 0), Failure);
    EXPECT_EQ(cooperativeDungeonDatas[0].limitedTime.TotalMinutes(), 15);
    EXPECT_EQ(cooperativeDungeonDatas[0].toLobbyTime.TotalDays(), 1);
    EXPECT_EQ(cooperativeDungeonDatas[0].rewardList.Count(), 2);
    EXPECT_EQ(despairTowerDatas[0].despairTowerRewadDatas.Count(), 2);
    EXPECT_EQ(MonsterNames::StageBossList, (List<std::string>{"Titan", "Kutum"}));
    EXPECT_EQ(MonsterNames::AttackSolo, List<std::string>{"Titan"});
    EXPECT_EQ(MonsterNames::bossSkillCounts,
              (std::map<std::string, int>{{"OccupationPlayer", 4}, {"Kutum", 4}, {"Titan", 0}}));
    auto& boxes = GameInformation::BossRewardData["Golem"];
    ASSERT_EQ(boxes.Count(), 2);
    EXPECT_EQ(boxes[0].itemImage, List<std::string>{"Gold"});
    EXPECT_EQ(boxes[0].itemCountStr[0], GameFormulas::DetailWindowDamageViewType(1500000, true));
    EXPECT_TRUE(boxes[1].isFailed);
}

TEST_F(GameTables, MoreOfAProductCostsLess) {
    Load(R"({"itemNewListGroup": [{"groupId": 23, "price": 50, "discountType": 1}, {"groupId": 23, "price": 9}],
        "itemNewDiscount": [{"discountType": 1, "minCount": 10, "discount": 0.05}, {"discountType": 1, "minCount": 100, "discount": 0.2},
                            {"discountType": 1, "minCount": 50, "discount": 0.1}]})");
    EXPECT_EQ(buyItemInfo.GetPrice(23), 50);
    int type = buyItemInfo.GetDiscountType(23);
    for (auto [count, discount] : {std::pair(1, .05f), {10, .05f}, {49, .05f}, {50, .1f}, {1000, .2f}})
        EXPECT_EQ(buyItemInfo.GetDiscount(type, count), discount) << count;
    EXPECT_THROW(buyItemInfo.GetPrice(24), Failure);
    EXPECT_EQ(buyItemInfo.GetDiscount(2, 1), 0);
}
