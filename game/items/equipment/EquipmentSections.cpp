// Reads what the character wears when it enters play.
#include "game/core/records/AnswerFields.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/state/Look.h"
#include "game/core/state/Records.h"
#include "game/core/state/Stats.h"
#include "game/items/equipment/EquipmentAnswers.h"
#include "game/items/equipment/WornLook.h"
#include "game/items/slots/ItemSlot.h"
#include "game/net/CharacterData.h"

using Slots = EquipmentDataHandlerVer2;

static const bool wornThingsResetRegistered = ResetOnCharacterChange([] { Slots::Instance().InitializeEquipment(); });

constexpr bool isCostume = true;
static const EquipmentPlace* FindPlace(std::string_view type, bool forCostume) {
    for (auto& place : equipmentPlaces)
        if (place.type == type && (place.kind == ItemSlot::Costume) == forCostume) return &place;
    return nullptr;
}

constexpr AnswerField<EquipmentItem> wornFields[] = {{"InventoryID", &EquipmentItem::itemID},
                                                     {"Equipment_Name", &EquipmentItem::itemName},
                                                     {"Required_Level", &EquipmentItem::requiredLevel},
                                                     {"Equipment_Level", &EquipmentItem::itemLevel},
                                                     {"Upgrade_Level", &EquipmentItem::itemUpgradeLevel},
                                                     {"Max_Upgrade_Level", &EquipmentItem::itemMaxUpgradeLevel},
                                                     {"Current_Exp", &EquipmentItem::currentExp},
                                                     {"Required_Exp", &EquipmentItem::requiredExp},
                                                     {"Exp_Rate", &EquipmentItem::expGiven},
                                                     {"Sell_Price", &EquipmentItem::itemPrice},
                                                     {"ItemType", &EquipmentItem::displayType}};
constexpr AnswerField<WeaponItem> weaponFields[] = {{"Attack_Min", &WeaponItem::attackMinValue},
                                                    {"Attack_Max", &WeaponItem::attackMaxValue}};
constexpr AnswerField<ArmorItem> armorFields[] = {{"Defense", &ArmorItem::defValue},
                                                  {"Attack_Max", &ArmorItem::attackValue}};
// Other players' gear comes without these.
constexpr AnswerField<EquipmentItem> ownFields[] = {{"Equipment_ID", &EquipmentItem::equipmentId},
                                                    {"Max_GemstoneSlot", &EquipmentItem::maxGemstoneSlot},
                                                    {"Current_OpenGemstoneSlot", &EquipmentItem::currentGemstoneSlot}};
constexpr AnswerField<WeaponItem> ownWeaponFields[] = {{"PVP_Attack_Min", &WeaponItem::PvPMinAttackValue},
                                                       {"PVP_Attack_Max", &WeaponItem::PvPMaxAttackValue}};

static Thing ReadPiece(const JSONNode& entry, const EquipmentPlace& place) {
    Thing thing;
    if (place.kind == ItemSlot::Weapon) {
        thing.weaponItemData = Shared<WeaponItem>::New();
        ReadFields(*thing.weaponItemData, entry, weaponFields);
        ReadFields<allowMissing>(*thing.weaponItemData, entry, ownWeaponFields);
    } else {
        thing.armorItemData = Shared<ArmorItem>::New();
        ReadFields(*thing.armorItemData, entry, armorFields);
        thing.armorItemData->itemType = ArmorItem::ItemType(place.itemType);
    }
    EquipmentItem& piece = *thing.Piece();
    ReadFields(piece, entry, wornFields);
    ReadFields<allowMissing>(piece, entry, ownFields);
    piece.itemGrade = ItemString::Grade(entry["Star_Grade"].AsText());
    piece.itemStatus = ItemStatus::EQUIPPED;
    piece.OpenSockets();
    return thing;
}

void ReadWornPieces(Slots& worn, const JSONNode& section) {
    for (int i = 0; i < section.Count(); i++) {
        auto* place = FindPlace(section[i]["EquipmentType"].AsText(), !isCostume);
        if (!place || place->kind == ItemSlot::Accessory) continue;
        place->SlotIn(worn).Put(ReadPiece(section[i], *place));
    }
}

void SetWornGem(Slots& worn, int place, int socket, const GemstoneSocket& gem) {
    constexpr int placesWithSockets = 5;  // weapon and armour come first in the table
    if (place < 0 || place >= placesWithSockets) return;
    Thing thing = equipmentPlaces[std::size_t(place)].SlotIn(worn).Worn();
    if (thing.weaponItemData) thing.weaponItemData->SetGemstone(socket, gem);
    if (thing.armorItemData) thing.armorItemData->SetGemstone(socket, gem);
}

void ReadWornAccessories(Slots& worn, const JSONNode& section) {
    constexpr std::size_t necklacePlace = 5;  // its index in `equipmentPlaces`; the two rings follow
    constexpr bool isWorn = true;
    for (int i = 0; i < section.Count(); i++) {
        int number = section[i]["InventoryAccessoryNum"].AsInt();  // 1 necklace, 2 and 3 rings
        if (number < 1 || number > 3) continue;
        auto accessory = Shared<AccessoryItem>::New();
        accessory->Read(section[i], isWorn);
        accessory->Status = AccessoryItem::ItemStatus::EQUIPPED;
        equipmentPlaces[necklacePlace + std::size_t(number) - 1].SlotIn(worn).Put({.accessoryData = accessory});
    }
}
CHARACTER_SECTION(EquippedItems_Accessory) { ReadWornAccessories(Slots::Instance(), section); }

CHARACTER_SECTION(Equipped_Items) { ReadWornPieces(Slots::Instance(), section); }

CHARACTER_SECTION(Equipped_Gemstons) {
    for (int i = 0; i < section.Count(); i++) {
        JSONNode gem = section[i];
        SetWornGem(Slots::Instance(), gem["Equipment_Type_Bonus"].AsInt() - 1, gem["OnEquipment_Slot"].AsInt(),
                   {.gemstoneName = gem["EquipmentName"].AsText(),
                    .gemstoneID = gem["Gemstone_InventoryID"].AsInt(),
                    .gemstoneAttrbID = gem["Bonus_Name"].AsInt(),
                    .gemstoneAttrbStat = gem["Bonus_Stat_Value"].AsFloat(),
                    .gemstoneUpgradeValue = gem["Upgrade"].AsInt()});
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

constexpr AnswerField<ArmorItem> costumeFields[] = {{"InventoryID", &ArmorItem::itemID},
                                                    {"Equipment_ID", &ArmorItem::equipmentId},
                                                    {"ItemDescription", &ArmorItem::itemDescription},
                                                    {"chance", &ArmorItem::costumeUpgradeChance},
                                                    {"upgrade", &ArmorItem::itemUpgradeLevel},
                                                    {"maxUpgrade", &ArmorItem::itemMaxUpgradeLevel},
                                                    {"Sell_Price", &ArmorItem::itemPrice}};

void ReadWornCostumes(Slots& worn, const JSONNode& section, const JSONNode& answer, int gender) {
    constexpr bool forNextLevel = true;
    for (int i = 0; i < section.Count(); i++) {
        JSONNode entry = section[i];
        std::string type = entry["EquipmentType"].AsText(), name = entry["Equipment_Name"].AsText();
        auto* place = FindPlace(type, isCostume);
        if (!place) continue;
        auto costume = Shared<ArmorItem>::New();
        ReadFields(*costume, entry, costumeFields);
        costume->ReadCostume(entry, type, name, gender);
        costume->ReadBonuses(answer["Equipped_Costume_BonusStat_Items"], !forNextLevel);
        costume->ReadBonuses(answer["Equipped_Costume_NextStat_Items"], forNextLevel);
        costume->itemStatus = ItemStatus::EQUIPPED;
        place->SlotIn(worn).Put({.armorItemData = costume});
    }
}
CHARACTER_SECTION(Equipped_Costume_Items) {
    ReadWornCostumes(Slots::Instance(), section, all, GameInformation::CharacterPlayer);
    UpdateCharacterLook();
}
