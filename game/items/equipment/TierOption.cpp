#include "game/items/equipment/TierOption.h"

#include "engine/data/Json.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"

enum InventoryType { Weapon = 1, Shirt, Pants, Gauntlet, Shoes };

TierOptionDataHandler& TierOptionDataHandler::Instance() {
    static TierOptionDataHandler instance;
    return instance;
}

Shared<TierOption> TierOptionDataHandler::GetOption(int inventoryType, int inventoryId) const {
    auto kind = options.find(inventoryType);
    if (kind == options.end()) return {};
    auto found = kind->second.find(inventoryId);
    return found == kind->second.end() ? Shared<TierOption>() : found->second;
}

void TierOptionDataHandler::AddItem(int inventoryType, int inventoryId, int addOptionCount) {
    auto& option = options[inventoryType][inventoryId];
    if (!option) option = Shared<TierOption>::New(inventoryType, inventoryId, addOptionCount);
}
void TierOptionDataHandler::AddOption(int inventoryType, int inventoryId, const TierOption::Line& line) {
    AddItem(inventoryType, inventoryId, 0);
    options[inventoryType][inventoryId]->AddOption(line);
}

void TierOptionDataHandler::Read(const JSONNode& equipmentOptions) {
    for (int i = 0; i < equipmentOptions.Count(); i++) {
        JSONNode piece = equipmentOptions[i], lines = piece["Options"];
        int type = piece["ItemType"].AsInt(), id = piece["InventoryID"].AsInt();
        AddItem(type, id, piece["Additional_Option_Count"].AsInt());
        for (int k = 0; k < lines.Count(); k++)
            AddOption(type, id,
                      {.index = lines[k]["Option_No"].AsInt(),
                       .level = lines[k]["Option_Level"].AsInt(),
                       .value = lines[k]["Option_Amount"].AsFloat(),
                       .type = lines[k]["Option_Type"].AsInt(),
                       .optionName = lines[k]["Option_Name"].AsText(),
                       .kind = TierOptionType(lines[k]["Option_Kind"].AsInt())});
    }
}

void TierOptionDataHandler::ArmorClear() {
    for (int type : {Shirt, Pants, Gauntlet, Shoes}) options.erase(type);
}

float TierOptionDataHandler::GetActiveOption(TierOptionType optionKind, int optionType) const {
    auto found = activeOption.find({optionKind, optionType});
    return found == activeOption.end() ? 0 : found->second;
}

void TierOptionDataHandler::AddToSums(int inventoryType, int inventoryId, float sign) {
    if (auto option = GetOption(inventoryType, inventoryId))
        for (auto& line : option->lines) activeOption[{line.kind, line.type}] += sign * line.value;
}

void TierOptionDataHandler::LoadActiveOption() {
    auto& worn = EquipmentDataHandlerVer2::Instance();
    ClearActiveOption();
    EquipItem(Weapon, worn.weaponSlot.weaponItemData->itemID);
    EquipItem(Shirt, worn.shirtSlot.shirtItemData->itemID);
    EquipItem(Pants, worn.pantsSlot.pantsItemData->itemID);
    EquipItem(Gauntlet, worn.gauntletSlot.gauntletItemData->itemID);
    EquipItem(Shoes, worn.shoesSlot.shoesItemData->itemID);
}
