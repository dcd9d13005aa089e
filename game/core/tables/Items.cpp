#include "game/core/tables/Items.h"

#include "engine/data/Format.h"
#include "game/core/tables/TableReader.h"

using Item = DictionaryEquipmentInfo;
constexpr AnswerField<Item> item[] = {
    {"Equipment_ID", &Item::Equipment_ID},           {"Equipment_Name", &Item::Equipment_Name},
    {"Inventory_Type_ID", &Item::Inventory_Type_ID}, {"Sell_Price", &Item::Sell_Price},
    {"Character_ID", &Item::Character_ID},           {"Equipment_Type_ID", &Item::Equipment_Type_ID},
    {"Required_Level", &Item::Required_Level}};

using Smelting = EquipmentSmeltingMaterial;
constexpr AnswerField<Smelting> smeltingFields[] = {
    {"Item_Index", &Smelting::equipmentID},         {"Equipment_Name", &Smelting::equipmentName},
    {"Item_Need_Count", &Smelting::count},          {"Item_Star_Color", &Smelting::backgroundColor},
    {"Item_position", &Smelting::itemSlotPosition}, {"Upgrade_Time", &Smelting::upgradeTime}};

constexpr AnswerField<EquipmentReforge> reforge[] = {{"Equipment_Type", &EquipmentReforge::euqipmentType},
                                                     {"Day", &EquipmentReforge::day},
                                                     {"Multiplier", &EquipmentReforge::multiplier}};

constexpr AnswerField<OptionMaterial> option[] = {{"Equipment_ID", &OptionMaterial::materialID},
                                                  {"Equipment_Name", &OptionMaterial::materialName},
                                                  {"Need_Count", &OptionMaterial::materialNeedCount},
                                                  {"Option_Process", &OptionMaterial::optionProcess},
                                                  {"Option_Time", &OptionMaterial::optionTime}};

void GameDictionary::ReadItems(TableReader& tables) {
    tables.Fill(equipmentInfoList, "EquipmentItem", item);
    noTradeList.Clear();
    tables.Each("banEquipmentItem", [](const JSONNode& row) {
        if (!row.HasKey("Equipment_Name")) Fail("an item without a name");
        noTradeList.Add(row["Equipment_Name"].Value(), row["equipmentId"].AsInt());
    });
    equipmentSmeltingMaterialDic.Clear();
    tables.Each("Equipment_Smelting", [](const JSONNode& row) {
        auto& works = equipmentSmeltingMaterialDic.GetOrAdd(row["Equipment_Type"].AsInt());
        works.GetOrAdd(row["Upgrade_type"].AsInt()).Add(TableReader::Record(row, smeltingFields));
    });
    tables.Fill(equipmentReforgeList, "Equipment_Reforge_Info", reforge, TableReader::Severity::Fatal);
    tables.Fill(optionMaterialList, "Option_Material", option);
    for (auto& material : optionMaterialList) material.eOptionProcess = eOptionProcess(material.optionProcess);
    optionMaxLevel = 0;
    if (!optionMaterialList.empty())
        tables.One("EquipmentOptionMaxLevel", [](const JSONNode& level) { optionMaxLevel = level.AsInt(); });
}

const DictionaryEquipmentInfo* GameDictionary::FindEquipment(int id) {
    auto found = std::ranges::find(equipmentInfoList, id, &Item::Equipment_ID);
    return found == equipmentInfoList.end() ? nullptr : &*found;
}
const DictionaryEquipmentInfo* GameDictionary::FindEquipment(std::string_view name) {
    auto found = std::ranges::find(equipmentInfoList, name, &Item::Equipment_Name);
    return found == equipmentInfoList.end() ? nullptr : &*found;
}

List<EquipmentSmeltingMaterial> GameDictionary::GetEquipmentSmeltingMaterial(int equipmentType, int upgradeType,
                                                                             int upgradeTime, int itemSlotPosition) {
    List<EquipmentSmeltingMaterial> fitting;
    for (auto& material : equipmentSmeltingMaterialDic[equipmentType][upgradeType])
        if (material.upgradeTime == upgradeTime && material.itemSlotPosition == itemSlotPosition) fitting.Add(material);
    return fitting;
}

std::string EquipmentSmeltingMaterial::ToString() const {
    return Format(
        "equipmentID : {0}, equipmentName : {1}, count : {2}, backgroundColor : {3}, itemSlotPosition : {4}, "
        "upgradeTime : {5}",
        equipmentID, equipmentName, count, backgroundColor, itemSlotPosition, upgradeTime);
}
