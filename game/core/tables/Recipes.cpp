#include "game/core/tables/Recipes.h"

#include "game/core/tables/TableReader.h"

// --- Raid equipment

enum { gold = 309, firstMaterial = 888, secondMaterial = 889 };  // ids of the items that upgrades ask for
enum { materialBag = 5 };

struct EquipmentKind {
    EquipmentItem::EquipmentType equipment;
    ArmorItem::ItemType armor;
};
using Armor = ArmorItem::ItemType;
constexpr EquipmentKind equipmentKinds[] = {{},  // the index is the number in the server's table
                                            {EquipmentItem::EquipmentType::Weapon, Armor::EMPTY},
                                            {EquipmentItem::EquipmentType::Armor, Armor::SHIRT},
                                            {EquipmentItem::EquipmentType::Armor, Armor::PANTS},
                                            {EquipmentItem::EquipmentType::Armor, Armor::GAUNTLET},
                                            {EquipmentItem::EquipmentType::Armor, Armor::SHOES}};

static void SetFirstMaterial(UpgradeRaidEquipInfo& info, std::string name, int count, int id) {
    info.material1Name = std::move(name);
    info.material1NeedCount = count;
    info.material1EquipmentId = id;
}
static void SetSecondMaterial(UpgradeRaidEquipInfo& info, std::string name, int count, int id) {
    info.material2Name = std::move(name);
    info.material2NeedCount = count;
    info.material2EquipmentId = id;
}

// Reads which piece the recipe uses up.
static void ReadBasePiece(CreateRaidEquipInfo& recipe, const JSONNode& item) {
    recipe.baseEquipmentLevel = item["EquipmentLevel"].AsInt();
    recipe.baseEquipmentId = item["EquipmentId"].AsInt();
    recipe.gender = item["ChNum"].AsInt();
    recipe.baseDisplayType = item["itemType"].AsInt();
    int kind = item["EquipmentType"].AsInt();
    if (kind >= 1 && kind < int(std::size(equipmentKinds))) {
        recipe.equipType = equipmentKinds[kind].equipment;
        recipe.armorType = equipmentKinds[kind].armor;
    }
}

static void ReadMaterial(CreateRaidEquipInfo& recipe, const JSONNode& item) {
    const std::string name = item["EquipmentName"].Value();
    const int count = item["Count"].AsInt(), id = item["EquipmentId"].AsInt();
    if (recipe.material1Name.empty())
        SetFirstMaterial(recipe, name, count, id);
    else if (recipe.material2Name.empty())
        SetSecondMaterial(recipe, name, count, id);
}

static CreateRaidEquipInfo ReadCreationRecipe(const JSONNode& row) {
    CreateRaidEquipInfo recipe;
    recipe.pairId = row["PairID"].AsInt();
    recipe.successPercent = row["Chance"].AsFloat();
    recipe.gender = row["forCharGen"].AsInt();
    JSONNode items = row["List"];
    for (int i = 0; i < items.Count(); i++) {
        JSONNode item = items[i];
        const bool isResult = item["Type"].AsInt() == 1, isMaterial = item["InventoryType"].AsInt() == materialBag;
        if (isResult)
            recipe.resultEquipName = item["EquipmentName"].Value();
        else if (isMaterial)
            ReadMaterial(recipe, item);
        else if (recipe.baseEquipmentLevel == 0)
            ReadBasePiece(recipe, item);
    }
    return recipe;
}

static UpgradeRaidEquipInfo ReadUpgradeStep(const JSONNode& row) {
    UpgradeRaidEquipInfo step;
    step.successPercent = row["chance"].AsFloat() * 100;
    step.upgradeLevel = row["upgrade"].AsInt();
    JSONNode items = row["needItem"];
    for (int i = 0; i < items.Count(); i++) {
        JSONNode item = items[i];
        int id = item["equipmentId"].AsInt();
        if (id == gold)
            step.needGold = item["itemCount"].AsLong();
        else if (id == firstMaterial && step.material1Name.empty())
            SetFirstMaterial(step, item["equipmentName"].Value(), item["itemCount"].AsInt(), id);
        else if (id == secondMaterial && step.material2Name.empty())
            SetSecondMaterial(step, item["equipmentName"].Value(), item["itemCount"].AsInt(), id);
    }
    return step;
}

// Returns false if this piece has upgrades already.
static bool AddUpgrades(int id, const List<UpgradeRaidEquipInfo>& steps, const List<ItemStatData>& stats) {
    if (GameDictionary::raidUpgradeDatas.Contains(id)) return false;
    GameDictionary::upgradeRaidEquipDatas.Add(id, steps);
    GameDictionary::raidUpgradeDatas.Add(id, stats);
    return true;
}

static void ReadEquipmentUpgrades(const JSONNode& row) {
    List<UpgradeRaidEquipInfo> steps;
    List<ItemStatData> stats;
    JSONNode upgrades = row["upgradeList"], equipment = row["equipmentList"];
    for (int i = 0; i < upgrades.Count(); i++) {
        JSONNode step = upgrades[i];
        steps.Add(ReadUpgradeStep(step));
        stats.Add({step["upgrade"].AsInt(), step["stat1"].AsDouble(), step["stat2"].AsDouble()});
    }
    std::ranges::stable_sort(steps, {}, &UpgradeRaidEquipInfo::upgradeLevel);
    std::ranges::stable_sort(stats, {}, &ItemStatData::upgradeLevel);
    std::string repeated;
    for (int i = 0; i < equipment.Count(); i++) {
        const int id = equipment[i].AsInt();
        const bool isNew = AddUpgrades(id, steps, stats);
        if (!isNew) repeated += " " + std::to_string(id);
    }
    if (!repeated.empty()) Fail("upgrades are there already for" + repeated);
}

// --- Costumes

static Dict<CostumeCombineData::CostumeOptionType, float> ReadCostumeOptions(const JSONNode& list) {
    Dict<CostumeCombineData::CostumeOptionType, float> options;
    for (int i = 0; i < list.Count(); i++) {
        auto type = CostumeCombineData::CostumeOptionType(list[i]["optionType"].AsInt());
        if (!options.Contains(type)) options.Add(type, list[i]["optionValue"].AsFloat());
    }
    return options;
}

static void ReadCostumeCombination(const JSONNode& row) {
    CostumeCombineData recipe{row["id"].AsInt(), row["totalCount"].AsInt(), {}, {}};
    JSONNode inputs = row["inputList"], outputs = row["outputList"];
    for (int i = 0; i < inputs.Count(); i++) recipe.possibleInputIdList.Add(inputs[i]["equipmentId"].AsInt());
    for (int i = 0; i < outputs.Count(); i++)
        recipe.outputList.Add({outputs[i]["equipmentId"].AsInt(), outputs[i]["grade"].AsInt(),
                               outputs[i]["equipmentName"].Value(), ReadCostumeOptions(outputs[i]["optionList"])});
    GameDictionary::costumeCombineDatas.GetOrAdd(CostumeCombineData::CostumeType(row["type"].AsInt())).Add(recipe);
}

// --- The limited shop

static Dict<int, float> ReadOptions(const JSONNode& list) {
    Dict<int, float> options;
    for (int i = 0; i < list.Count(); i++) options.Set(list[i]["optionType"].AsInt(), list[i]["optionValue"].AsFloat());
    return options;
}

static void ReadGain(CreateRaidEquipInfo& offer, const JSONNode& item) {
    offer.baseEquipmentCount = item["Count"].AsInt();
    offer.baseEquipmentId = item["EquipmentId"].AsInt();
    offer.resultEquipName = item["EquipmentName"].ToString();
    offer.baseInventoryType = item["InventoryType"].AsInt();
    offer.resultEquipDec = item["Description"].Value();
    offer.resultOptionDatas = ReadOptions(item["optionList"]);
}
static void ReadPrice(CreateRaidEquipInfo& offer, const JSONNode& item) {
    offer.material1NeedCount = item["Count"].AsInt();
    offer.material1EquipmentId = item["EquipmentId"].AsInt();
    offer.material1Name = item["EquipmentName"].ToString();
    offer.material1InventoryType = item["InventoryType"].AsInt();
    offer.material1Dec = item["Description"].Value();
    offer.material1OptionDatas = ReadOptions(item["optionList"]);
}

static CreateRaidEquipInfo ReadLimitedShopOffer(const JSONNode& row) {
    CreateRaidEquipInfo offer;
    offer.pairId = row["PairID"].AsInt();
    offer.successPercent = float(row["Chance"].AsInt());
    offer.gender = row["forCharGen"].AsInt();
    JSONNode items = row["List"];
    for (int i = 0; i < items.Count(); i++) {
        const bool isGain = items[i]["Type"].AsInt() != 0;
        if (isGain)
            ReadGain(offer, items[i]);
        else
            ReadPrice(offer, items[i]);
    }
    return offer;
}

void GameDictionary::ReadLimitedShop(TableReader& tables) {
    auto& shop = GameDictionary::exchangeLimitedShopData;
    shop.reset();
    tables.One("itemExchangeLimitedShopList", [&](const JSONNode& table) {
        auto& dates = shop.emplace();
        dates.startDate = DateTime::Parse(table["startDate"].ToString());
        dates.endDate = DateTime::Parse(table["endDate"].ToString());
    });
    tables.Each("itemExchangeLimitedShopList/list",
                [&](const JSONNode& row) { shop->exchangeList.Add(ReadLimitedShopOffer(row)); });
}

// --- Materials

struct Material {
    int category = 0, exchange = 0, id = 0;
    std::string name;
    int count = 0, group = 0;
};
constexpr AnswerField<Material> needed[] = {{"Make_No", &Material::category},
                                            {"Exchange_ID", &Material::exchange},
                                            {"Need_Equipment_ID", &Material::id},
                                            {"Need_Equipment_Name", &Material::name},
                                            {"Need_Equipment_ItemCount", &Material::count},
                                            {"GroupNum", &Material::group}};
constexpr AnswerField<Material> made[] = {
    {"Make_No", &Material::category},     {"Exchange_ID", &Material::exchange},
    {"Make_Equipment_ID", &Material::id}, {"Make_Equipment_Name", &Material::name},
    {"Make_ItemCount", &Material::count}, {"GroupNum", &Material::group}};

constexpr int ownGroup = -1;  // for a recipe that no other belongs to

static void ReadExchangeTable(TableReader& tables, const std::string& table, ItemExchangeInfo& book, bool hasGroups) {
    book = {};
    auto group = [&](const Material& material) { return hasGroups ? material.group : ownGroup; };
    tables.Each(table + "/Equipment_NeedList", [&](const JSONNode& row) {
        auto material = TableReader::Record(row, needed);
        book.AddNeedData(material.category, material.exchange, material.id, material.name, material.count,
                         group(material));
    });
    tables.Each(table + "/Equipment_MakeList", [&](const JSONNode& row) {
        auto material = TableReader::Record(row, made);
        book.AddMakeData(material.category, material.exchange, material.id, material.name, material.count,
                         group(material));
    });
    tables.Each(table + "/Equipment_Explanation", [&](const JSONNode& row) {
        book.AddInfo(row["Make_No"].AsInt(), row["Exchange_ID"].AsInt(), row["Explanation"].ToString(),
                     row["Equipment_Grade"].AsInt(), row["Chance"].AsFloat());
    });
}

ItemExchangeInfo::ExchangePair& ItemExchangeInfo::Register(int category, int exchangeId, int groupId) {
    if (groupId == ownGroup) groupId = exchangeId;
    bool groupIsNew = !exchangeIdListInGroup.Contains(groupId);
    if (!exchangeDic.Contains(category)) {
        if (!groupIsNew) Fail("the group " + std::to_string(groupId) + " belongs to another category");
        categories.Add(category);
    }
    auto& pairs = exchangeDic.GetOrAdd(category);
    if (auto* known = pairs.Find(exchangeId)) return *known;
    if (groupIsNew) groupIdListInCategory.GetOrAdd(category).Add(groupId);
    exchangeIdListInGroup.GetOrAdd(groupId).Add(exchangeId);
    return pairs.Add(exchangeId, {});
}
void ItemExchangeInfo::AddNeedData(int category, int exchangeId, int equipmentId, std::string equipmentName,
                                   int itemCount, int groupId) {
    Register(category, exchangeId, groupId).needDatas.Add({equipmentId, std::move(equipmentName), itemCount});
}
void ItemExchangeInfo::AddMakeData(int category, int exchangeId, int equipmentId, std::string equipmentName,
                                   int itemCount, int groupId) {
    Register(category, exchangeId, groupId).makeDatas.Add({equipmentId, std::move(equipmentName), itemCount});
}
void ItemExchangeInfo::AddInfo(int category, int exchangeId, std::string coment, int grade, float chance) {
    ExchangePair& pair = exchangeDic[category][exchangeId];
    pair.coment = std::move(coment);
    pair.grade = grade;
    pair.chance = chance;
}

void ItemExtractionInfo::AddValue(int itemLevel, int itemGrade, float value) {
    auto& grades = datas.GetOrAdd(itemLevel);
    if (!grades.Contains(itemGrade)) grades.Add(itemGrade, value);
}
float ItemExtractionInfo::GetValue(int itemLevel, int itemGrade) const {
    auto* grades = datas.Find(itemLevel);
    auto* value = grades ? grades->Find(itemGrade) : nullptr;
    if (!value) LogError("잘 못된 값입니다.");
    return value ? *value : 0;
}
void ItemExtractionInfo::SetResultItemName(std::string weaponTypeResult, std::string armorTypeResult) {
    resultItemNames.Add(std::move(weaponTypeResult));
    resultItemNames.Add(std::move(armorTypeResult));
}

// What smelting a piece brings.
static void ReadExtraction(TableReader& tables) {
    using GameDictionary::itemExtraction;
    itemExtraction = {};
    tables.Each("ItemExtraction/value", [](const JSONNode& row) {
        itemExtraction.AddValue(row["itemLevel"].AsInt(), row["itemGrade"].AsInt(), row["value"].AsFloat());
    });
    tables.One("ItemExtraction/resultItem", [](const JSONNode& told) {
        const JSONNode stones = told.HasKey("weapon") ? told : told[0];  // some servers send a list with one row
        itemExtraction.SetResultItemName(stones["weapon"].ToString(), stones["armor"].ToString());
    });
}

void GameDictionary::ReadRecipes(TableReader& tables) {
    createRaidEquipDatas.clear();
    tables.Each("RaidEquipmentExchangeList",
                [](const JSONNode& row) { createRaidEquipDatas.Add(ReadCreationRecipe(row)); });
    upgradeRaidEquipDatas.Clear();
    raidUpgradeDatas.Clear();
    tables.Each("equipmentUpgradeList", ReadEquipmentUpgrades);
    costumeCombineDatas.Clear();
    tables.Each("combineInfo", ReadCostumeCombination);
    ReadLimitedShop(tables);
    constexpr bool hasGroups = true;
    ReadExchangeTable(tables, "Equipment_Processing", materialProcessingInfo, hasGroups);
    ReadExchangeTable(tables, "ExtractionItemExcange", extractionItemChangeInfo, !hasGroups);
    ReadExtraction(tables);
}
