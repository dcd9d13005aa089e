// The tables that the local servers send: none is missing or empty, and all use the same name for an item.
#include "sandbox/core/Tables.h"

#include "engine/data/Json.h"
#include "game/core/records/XmlManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/tables/Accessories.h"
#include "game/core/tables/Companions.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/tables/GameDictionary.h"
#include "game/core/tables/Items.h"
#include "game/core/tables/Recipes.h"
#include "game/core/tables/Shop.h"
#include "game/items/growth/CollectionScreen.h"
#include "sandbox/flow/Progress.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Catalogue.h"
#include "tests/World.h"

using namespace GameDictionary;
using SentTables = World;

static void CheckNames(const JSONNode& node, const std::string& where) {
    constexpr std::pair<const char*, const char*> columns[] = {{"Equipment_ID", "Equipment_Name"},
                                                               {"equipmentId", "Equipment_Name"},
                                                               {"Item_Index", "Equipment_Name"},
                                                               {"equipmentId", "equipmentName"},
                                                               {"EquipmentId", "EquipmentName"},
                                                               {"Need_Equipment_ID", "Need_Equipment_Name"},
                                                               {"Make_Equipment_ID", "Make_Equipment_Name"}};
    constexpr int gold = 309;  // a price in gold, not an item
    bool isObject = node.kind() == JSONNode::Kind::Object;
    for (auto [idColumn, nameColumn] : columns) {
        if (!isObject || !node.HasKey(idColumn) || !node.HasKey(nameColumn)) continue;
        int id = node[idColumn].AsInt();
        if (id == 0 || id == gold) continue;
        auto* item = FindEquipment(id);
        EXPECT_EQ(item ? item->Equipment_Name : "", node[nameColumn].Value()) << where << ", item " << id;
    }
    for (int i = 0; i < node.Count(); i++)
        CheckNames(node[i], isObject ? where + "/" + std::string(node.Key(i)) : where);
}

TEST_F(SentTables, AreWholeAndAgreeOnNames) {
    Hands::SignInAsGuest();
    sandbox::WebRequest request{"POST",
                                "LoadPlayerData_SP/Game_StaticData/renew_GetGameCompDictionary",
                                {{"uuid", GameInformation::userUniqueID}}};
    JSONNode answer = JSONNode::Parse(servers.game.Answer(request).body)["getGameCompDictionary"]["gameData"];
    gameData(answer);
    CheckNames(answer, "");

    std::pair<const char*, int> counts[] = {
        {"items", equipmentInfoList.Count()},
        {"companions", companionInfoList.Count()},
        {"evolutions", companionEvolveInfoList.Count()},
        {"smith", equipmentSmeltingMaterialDic.Count()},
        {"options", optionMaterialList.Count()},
        {"accessory options", companionAccOptionDatas.Count()},
        {"puzzles", puzzleNeedMaterials.Count()},
        {"raid equipment", createRaidEquipDatas.Count()},
        {"raid upgrades", raidUpgradeDatas.Count()},
        {"costumes", costumeCombineDatas.Count()},
        {"limited shop", exchangeLimitedShopData->exchangeList.Count()},
        {"processing", materialProcessingInfo.categories.Count()},
        {"extraction", extractionItemChangeInfo.categories.Count()},
        {"party dungeons", cooperativeDungeonDatas.Count()},
        {"equipment dungeons", equipmentDungeonDatas.Count()},
        {"tower", despairTowerDatas.Count()},
        {"maps", MapNames::ALLMAPNAMES.Count()},
        {"bosses", MonsterNames::StageBossList.Count()},
        {"raid boxes", int(GameInformation::BossRewardData.size())},
        {"products", buyItemInfo.buyItemData.Count()},
        {"days", attendanceCompInfoList.Count()},
    };
    for (auto [what, count] : counts) EXPECT_GT(count, 1) << what;

    for (auto& companion : companionInfoList) {
        EXPECT_FALSE(companion.Skill_Desc.empty()) << companion.Companion_Name;
        EXPECT_GT(companion.Navigation_ID, 0) << companion.Companion_Name;
        EXPECT_TRUE(XmlManager::GetXmlData<XmlData>("CompanionInfo.xml", companion.Companion_Name, 5))
            << companion.Companion_Name << " has no page";
        constexpr int evolvedByChance = 2;  // stars of those that any two companions with one star can become
        int id = companion.Companion_ID, way = companion.Navigation_ID;
        EXPECT_TRUE(companion.Companion_Grade_ID == evolvedByChance || way == CompanionBookEntry::FromStore ||
                    way == CompanionBookEntry::FromEvents ||
                    std::ranges::count(stageDropCompInfoList, id, &DictionaryStageDropComp::Equipment_ID) ||
                    std::ranges::count(companionEvolveInfoList, id, &DictionaryCompanionEvolveInfo::Pet_Evolve_ID))
            << companion.Companion_Name << " comes from no stage (\"Stage_Drop\"), evolution "
            << "(\"Companion_EvolveHighGrade\"), draw or event (4 or 10 in \"Companion_NavigationData\")";
    }
    auto maps = sandbox::ReadTopicTables("places")["MapInfo"];
    EXPECT_EQ(maps.Count() - 1, GameManager::MAX_MAP) << "MAX_STAGENUM counts their stages";
    EXPECT_EQ(maps.Count() - 1, sandbox::Progress::maps) << "maps in Progress.h counts them";
    for (int i = 1; i < maps.Count(); i++) {
        EXPECT_EQ(maps[i][2].Count(), 3) << "monsters of " << maps[i][0].AsText();
        List<std::string> waiting{maps[i][3].AsText()};
        for (int k = 0; k < maps[i][2].Count(); k++) {
            std::string name = waiting.emplace_back(maps[i][2][k].AsText());
            EXPECT_TRUE(MonsterNames::NewMonsterList.Contains(name))
                << name << " of " << maps[i][0].AsText() << " has no shots of its own: \"MonsterName\" lacks it";
        }
        for (auto& name : waiting)
            EXPECT_TRUE(Templates::Names("object").Contains(name)) << name << " of " << maps[i][0].AsText();
    }
    sandbox::Belongings ofEach;
    for (auto& kind : sandbox::Catalogue::Companions()) ofEach.companions.emplace_back().kind = kind.id;
    sandbox::Json told;
    ofEach.CompanionsToJson(told);  // throws if a companion's skill names an unknown effect
    constexpr int fusion = 1, firstRaidLevel = 115;
    for (auto& piece : sandbox::Catalogue::Pieces()) {
        EXPECT_GT(itemExtraction.GetValue(piece.level, piece.grade), 0) << piece.name << " is taken apart for nothing";
        if (piece.level < firstRaidLevel)
            EXPECT_FALSE(GetEquipmentSmeltingMaterial(0, fusion, piece.level, 1).empty()) << piece.name;
    }
    for (auto& evolution : companionEvolveInfoList) EXPECT_GT(buyItemInfo.GetPrice(evolution.Pet_Evolve_ProdID), 0);
    auto products = sandbox::ReadTopicTables("shop")["itemNewListGroup"];
    for (int i = 1; i < products.Count(); i++)  // the first row names the columns
        EXPECT_EQ(buyItemInfo.ProductOf(products[i][1].AsText()), products[i][0].AsInt())
            << "Shop.cpp lacks " << products[i][1].AsText();
    for (auto& [id, product] : buyItemInfo.buyItemData) EXPECT_EQ(buyItemInfo.GetDiscount(product.discountType, 1), 0);
    for (int day = 1; day <= DailyDungeonInfo::days; day++)
        for (int difficulty = 0; difficulty < DailyDungeonInfo::difficulties; difficulty++)
            EXPECT_GT(GetDailyDungeonInfo(day, 1, difficulty)->rewards.Count(), 1);
}
