// What the character wears when it enters play.
#include "game/core/state/Account.h"
#include "game/core/state/Look.h"
#include "game/core/state/Records.h"
#include "game/core/state/Stats.h"
#include "game/flow/loading/CharacterData.h"
#include "game/items/AnswerFields.h"
#include "game/items/equipment/EquipmentAnswers.h"

using Slots = EquipmentDataHandlerVer2;

static const bool resets = (CharacterData::onReset.push_back([] {
    Slots::Instance().InitializeEquipment();
    GameInformation::isChatOn = false;
}),
                            true);

struct ArmorPlace {
    std::string_view type;  // as the server calls it
    EquipmentSlotData Slots::*slot;
    Shared<ArmorItem> EquipmentSlotData::*item;
};
constexpr ArmorPlace armorPlaces[] = {{"SHIRT", &Slots::shirtSlot, &EquipmentSlotData::shirtItemData},
                                      {"PANTS", &Slots::pantsSlot, &EquipmentSlotData::pantsItemData},
                                      {"GAUNTLET", &Slots::gauntletSlot, &EquipmentSlotData::gauntletItemData},
                                      {"SHOES", &Slots::shoesSlot, &EquipmentSlotData::shoesItemData}};
constexpr ArmorPlace costumePlaces[] = {
    {"WEAPON", &Slots::weaponCostumeSlot, &EquipmentSlotData::weaponCostumeData},
    {"SHIRT", &Slots::shirtCostumeSlot, &EquipmentSlotData::shirtItemData},
    {"PANTS", &Slots::pantsCostumeSlot, &EquipmentSlotData::pantsItemData},
    {"HEAD", &Slots::headCostumeSlot, &EquipmentSlotData::helmItemData},
    {"BACK", &Slots::backCostumeSlot, &EquipmentSlotData::backItemData},
    {"AURAEFFECT", &Slots::auraEffectCostumeSlot, &EquipmentSlotData::auraEffectItemData},
    {"TITLECOSTUME", &Slots::titleCostumeSlot, &EquipmentSlotData::titleCostumeItemData},
    {"FOLLOWER", &Slots::followerSlot, &EquipmentSlotData::followerItemData}};

template <std::size_t N>
static const ArmorPlace* Find(const ArmorPlace (&places)[N], const std::string& type) {
    for (auto& place : places)
        if (place.type == type) return &place;
    return nullptr;
}

constexpr AnswerField<EquipmentItem> wornFields[] = {{"InventoryID", &EquipmentItem::itemID},
                                                     {"Equipment_ID", &EquipmentItem::equipmentId},
                                                     {"Equipment_Name", &EquipmentItem::itemName},
                                                     {"Required_Level", &EquipmentItem::requiredLevel},
                                                     {"Equipment_Level", &EquipmentItem::itemLevel},
                                                     {"Upgrade_Level", &EquipmentItem::itemUpgradeLevel},
                                                     {"Max_Upgrade_Level", &EquipmentItem::itemMaxUpgradeLevel},
                                                     {"Current_Exp", &EquipmentItem::currentExp},
                                                     {"Required_Exp", &EquipmentItem::requiredExp},
                                                     {"Exp_Rate", &EquipmentItem::expGiven},
                                                     {"Sell_Price", &EquipmentItem::itemPrice},
                                                     {"Max_GemstoneSlot", &EquipmentItem::maxGemstoneSlot},
                                                     {"Current_OpenGemstoneSlot", &EquipmentItem::currentGemstoneSlot},
                                                     {"ItemType", &EquipmentItem::displayType}};
constexpr AnswerField<WeaponItem> weaponFields[] = {{"Attack_Min", &WeaponItem::attackMinValue},
                                                    {"Attack_Max", &WeaponItem::attackMaxValue},
                                                    {"PVP_Attack_Min", &WeaponItem::PvPMinAttackValue},
                                                    {"PVP_Attack_Max", &WeaponItem::PvPMaxAttackValue}};
constexpr AnswerField<ArmorItem> armorFields[] = {{"Defense", &ArmorItem::defValue},
                                                  {"Attack_Max", &ArmorItem::attackValue}};

void ReadWornPieces(Slots& worn, const JSONNode& section) {
    for (int i = 0; i < section.Count(); i++) {
        JSONNode entry = section[i];
        std::string type = entry["EquipmentType"].AsText();
        EquipmentSlotData* slot = &worn.weaponSlot;
        EquipmentItem* item = nullptr;
        if (type == "WEAPON") {
            WeaponItem& weapon = *slot->weaponItemData;
            ReadFields(weapon, entry, weaponFields);
            item = &weapon;
        } else if (auto* place = Find(armorPlaces, type)) {
            slot = &(worn.*place->slot);
            ArmorItem& armor = *(slot->*place->item);
            ReadFields(armor, entry, armorFields);
            armor.itemType = ArmorItem::ItemType(place - armorPlaces + 1);
            item = &armor;
        } else
            continue;
        ReadFields(*item, entry, wornFields);
        item->itemGrade = ItemString::Grade(entry["Star_Grade"].AsText());
        item->itemStatus = ItemStatus::EQUIPPED;
        item->OpenSockets();
        slot->equipSlotStatus = EquipmentSlotData::SlotStatus::EQUIPPED;
    }
}

CHARACTER_SECTION(Equipped_Items) { ReadWornPieces(Slots::Instance(), section); }

CHARACTER_SECTION(Equipped_Gemstons) {
    auto& worn = Slots::Instance();
    for (int i = 0; i < section.Count(); i++) {
        JSONNode gem = section[i];
        int piece = gem["Equipment_Type_Bonus"].AsInt(), socket = gem["OnEquipment_Slot"].AsInt();
        GemstoneSocket stone{.gemstoneName = gem["EquipmentName"].AsText(),
                             .gemstoneID = gem["Gemstone_InventoryID"].AsInt(),
                             .gemstoneAttrbID = gem["Bonus_Name"].AsInt(),
                             .gemstoneAttrbStat = gem["Bonus_Stat_Value"].AsFloat(),
                             .gemstoneUpgradeValue = gem["Upgrade"].AsInt()};
        if (piece == 1)
            worn.weaponSlot.weaponItemData->SetGemstone(socket, stone);
        else if (piece > 1 && piece <= int(std::size(armorPlaces)) + 1) {
            auto& place = armorPlaces[piece - 2];
            (worn.*place.slot.*place.item)->SetGemstone(socket, stone);
        }
    }
}

CHARACTER_SECTION(EquippedPotions) {
    static constexpr AnswerField<Item> fields[] = {{"Potion_Name", &Item::itemName},
                                                   {"Item_Count", &Item::itemCount},
                                                   {"Effect_Rate", &Item::effectRate},
                                                   {"Cooldown", &Item::itemMaxCooldown},
                                                   {"Poiton_ItemID", &Item::itemID}};
    auto& worn = Slots::Instance();
    for (int i = 0; i < section.Count(); i++) {
        std::string effect = section[i]["Effect_Type"].AsText();
        if (effect != "HPREGEN" && effect != "MPREGEN") continue;
        bool health = effect == "HPREGEN";
        PotionSlotData& slot = health ? worn.potionSlotOne : worn.potionSlotTwo;
        ReadFields(*slot.itemData, section[i], fields);
        slot.itemData->effectType = health ? Item::EffectType::HPREGEN : Item::EffectType::MPREGEN;
        slot.itemData->itemStatus = Item::ItemStatus::EQUIPPED;
        slot.itemData->itemType = Item::ItemType::CONSUMEABLE;
        slot.potionSlotStatus = PotionSlotData::SlotStatus::EQUIPPED;
    }
}

void ReadWornCostumes(Slots& worn, const JSONNode& section, const JSONNode& all) {
    static constexpr AnswerField<ArmorItem> fields[] = {{"InventoryID", &ArmorItem::itemID},
                                                        {"Equipment_ID", &ArmorItem::equipmentId},
                                                        {"ItemDescription", &ArmorItem::itemDescription},
                                                        {"chance", &ArmorItem::costumeUpgradeChance},
                                                        {"upgrade", &ArmorItem::itemUpgradeLevel},
                                                        {"maxUpgrade", &ArmorItem::itemMaxUpgradeLevel},
                                                        {"Sell_Price", &ArmorItem::itemPrice},
                                                        {"Max_GemstoneSlot", &ArmorItem::maxGemstoneSlot}};
    for (int i = 0; i < section.Count(); i++) {
        JSONNode entry = section[i];
        std::string type = entry["EquipmentType"].AsText(), name = entry["Equipment_Name"].AsText();
        auto* place = Find(costumePlaces, type);
        if (!place) continue;
        EquipmentSlotData& slot = worn.*place->slot;
        ArmorItem& costume = *(slot.*place->item);
        ReadFields(costume, entry, fields);
        costume.ReadCostume(entry, type, name);
        costume.ReadBonuses(all["Equipped_Costume_BonusStat_Items"], false);
        costume.ReadBonuses(all["Equipped_Costume_NextStat_Items"], true);
        costume.itemStatus = ItemStatus::EQUIPPED;
        slot.equipSlotStatus = EquipmentSlotData::SlotStatus::EQUIPPED;
    }
}
CHARACTER_SECTION(Equipped_Costume_Items) {
    auto& worn = Slots::Instance();
    ReadWornCostumes(worn, section, all);
    for (auto& place : costumePlaces) {
        const EquipmentSlotData& slot = worn.*place.slot;
        if (slot.equipSlotStatus == EquipmentSlotData::SlotStatus::EQUIPPED)
            GameInformation::CostumeEndAttack += (slot.*place.item)->endAttackBonus;
    }
    if (worn.weaponCostumeSlot.equipSlotStatus == EquipmentSlotData::SlotStatus::EQUIPPED)
        GameInformation::CostumeSwordAtlasName = worn.weaponCostumeSlot.weaponCostumeData->itemName;
}
