#include "game/items/equipment/Wearing.h"

#include "engine/data/Format.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/Inventory.h"
#include "game/items/detail/DetailLines.h"
#include "game/items/equipment/TierOption.h"
#include "game/items/equipment/WornLook.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"

using Slots = EquipmentDataHandlerVer2;
using Costume = ArmorItem::ItemType;
static Slots& Store() { return Slots::Instance(); }

enum Jewel { Ring = 1, Necklace };

const std::array<EquipmentPlace, 16> equipmentPlaces{
    {{"WEAPON", ItemSlot::Weapon, 0, &Slots::weaponSlot, &Slots::otherWeaponSlot, 0, "Weapon"},
     {"SHIRT", ItemSlot::Armor, int(Costume::SHIRT), &Slots::shirtSlot, &Slots::otherShirtSlot, 1, "Armor"},
     {"PANTS", ItemSlot::Armor, int(Costume::PANTS), &Slots::pantsSlot, &Slots::otherPantsSlot, 2, "Armor"},
     {"GAUNTLET", ItemSlot::Armor, int(Costume::GAUNTLET), &Slots::gauntletSlot, &Slots::otherGauntletSlot, 3, "Armor"},
     {"SHOES", ItemSlot::Armor, int(Costume::SHOES), &Slots::shoesSlot, &Slots::otherShoesSlot, 4, "Armor"},
     {"AMULET", ItemSlot::Accessory, Necklace, &Slots::necklaceSlot, &Slots::othernecklaceSlot, 5, "Amulet"},
     {"RING1", ItemSlot::Accessory, Ring, &Slots::ring1Slot, &Slots::otherring1Slot, 6, "Ring1"},
     {"RING2", ItemSlot::Accessory, Ring, &Slots::ring2Slot, &Slots::otherring2Slot, 7, "Ring2"},
     {"WEAPON", ItemSlot::Costume, int(Costume::WEAPONCOSTUME), &Slots::weaponCostumeSlot,
      &Slots::otherWeaponCostumeSlot, 0, "Costume"},
     {"SHIRT", ItemSlot::Costume, int(Costume::SHIRT), &Slots::shirtCostumeSlot, &Slots::otherShirtCostumeSlot, 1,
      "Costume"},
     {"PANTS", ItemSlot::Costume, int(Costume::PANTS), &Slots::pantsCostumeSlot, &Slots::otherPantsCostumeSlot, 2,
      "Costume"},
     {"FOLLOWER", ItemSlot::Costume, int(Costume::FOLLOWER), &Slots::followerSlot, &Slots::otherFollowerSlot, 3,
      "Costume"},
     {"TITLECOSTUME", ItemSlot::Costume, int(Costume::TITLECOSTUME), &Slots::titleCostumeSlot,
      &Slots::otherTitleCostumeSlot, 4, "Costume"},
     {"HEAD", ItemSlot::Costume, int(Costume::HEAD), &Slots::headCostumeSlot, &Slots::otherHeadCostumeSlot, 5,
      "Costume"},
     {"BACK", ItemSlot::Costume, int(Costume::BACK), &Slots::backCostumeSlot, &Slots::otherBackCostumeSlot, 6,
      "Costume"},
     {"AURAEFFECT", ItemSlot::Costume, int(Costume::AURAEFFECT), &Slots::auraEffectCostumeSlot,
      &Slots::otherAuraEffectCostumeSlot, 7, "Costume"}}};

bool EquipmentPlace::Fits(const Thing& thing) const {
    int type = thing.armorItemData   ? int(thing.armorItemData->itemType)
               : thing.accessoryData ? thing.accessoryData->AccessoryType
                                     : 0;
    return thing.Kind() == kind && type == itemType;
}

static const EquipmentPlace* PlaceWhereWorn(const Thing& thing) {
    for (auto& place : equipmentPlaces)
        if (Thing worn = place.Worn(); worn && worn == thing) return &place;
    return nullptr;
}

// Returns a free place for the thing. If there is none, the thing replaces what is worn; rings are replaced in turn.
static const EquipmentPlace* PlaceFor(const Thing& thing) {
    static bool isSecondNext = false;
    List<const EquipmentPlace*> places;
    for (auto& place : equipmentPlaces)
        if (place.Fits(thing)) places.Add(&place);
    if (places.empty()) return nullptr;
    auto free = std::find_if(places.begin(), places.end(), [](auto* place) { return !place->Worn(); });
    auto* chosen = isSecondNext ? places.back() : places[0];
    if (free != places.end()) chosen = *free;
    if (places.Count() > 1) isSecondNext = chosen == places[0];
    return chosen;
}

// --- Asking the server

static TaskOf<Answer> Save(const EquipmentPlace& place, int id, const char* status) {
    constexpr int accessories = 5;  // the number that this request uses for accessories
    if (place.kind == ItemSlot::Costume)
        return Ask(
            {.script = "UpdatePlayerData_SP/Player_Equipment/renew_Saving_Player_Equipment_Inventory_Status_Costume",
             .root = "SavePlayerCostumeItemEquipmentStatus",
             .form = {{"data", "Armor:" + std::to_string(id) + "+ArmorStatus:" + status}},
             .bags = renewInventory::Costumes});
    bool isAccessory = place.kind == ItemSlot::Accessory;
    return Ask({.script = "UpdatePlayerData_SP/Player_Equipment/renew_Saving_Player_Equipment_Inventory_Real_Status",
                .root = "SavePlayerEquipmentRealStatus",
                .form = {{"inventoryType", std::to_string(isAccessory ? accessories : place.kind)},
                         {"itemId", std::to_string(id)},
                         {"status", status},
                         {"type", place.nameInRequests}},
                .bags = isAccessory                      ? renewInventory::Accessories
                        : place.kind == ItemSlot::Weapon ? renewInventory::Weapons
                                                         : renewInventory::Armor});
}

constexpr bool equip = true;
static TaskOf<bool> SetPotionEquipped(const Item& potion, bool isEquipped) {
    using Effect = Item::EffectType;
    if (potion.effectType != Effect::HPREGEN && potion.effectType != Effect::MPREGEN) co_return false;
    bool isHealth = potion.effectType == Effect::HPREGEN;
    const PotionSlotData& slot = isHealth ? Store().potionSlotOne : Store().potionSlotTwo;
    if (isEquipped && slot.HasPotions()) {
        SoundManager::PlaySFX("Restrict");
        DynamicErrorScreen::Say(isHealth ? "There is already HP Potion equipped"
                                         : "There is already MP Potion equipped");
        co_return false;
    }
    int id = isEquipped ? potion.itemID : 0;
    auto& inventory = ServerFunction::Inventory();
    Answer answer = co_await Connecting::CoverIfSlow(isHealth ? inventory.UpdatePotionStatus(id, std::nullopt)
                                                              : inventory.UpdatePotionStatus(std::nullopt, id));
    if (answer) SoundManager::PlaySFX(isEquipped ? "EquipPotion" : "UnequipPotion");
    co_return bool(answer);
}

static bool HasRequiredLevel(const Thing& thing) {
    if (GameInformation::PlayerLevel >= RequiredLevelOf(thing)) return true;
    SoundManager::PlaySFX("Restrict");
    DynamicErrorScreen::Say("You do not meet the level requirements.");
    return false;
}

// A smith can raise a worn piece above the player's level. It stays on, but could not be put on again, so this asks
// first.
static TaskOf<bool> ConfirmTakeOff(Thing worn) {
    if (!worn || GameInformation::PlayerLevel >= RequiredLevelOf(worn)) co_return true;
    co_return co_await DynamicYesNoConfirmationScreen::AskYesNo(
        Format(Localization::Localize("You can't put your current item back on until level {0}. Take it off anyway?"),
               RequiredLevelOf(worn)));
}

static void PutOn(const EquipmentPlace& place, Thing thing) {
    if (Thing inBag = Thing::Find(place.kind, thing.Id())) thing = inBag;
    if (auto piece = thing.Piece()) piece->itemStatus = ItemStatus::EQUIPPED;
    if (auto& accessory = thing.accessoryData) accessory->Status = AccessoryItem::ItemStatus::EQUIPPED;
    place.SlotIn(Store()).Put(thing);
    TierOptionDataHandler::Instance().LoadActiveOption();
    if (place.kind != ItemSlot::Accessory) UpdateCharacterLook();
}

TaskOf<bool> Wear(Thing thing) {
    if (thing.itemData) co_return co_await SetPotionEquipped(*thing.itemData, equip);
    if (!thing || PlaceWhereWorn(thing)) co_return false;
    if (thing.accessoryData && thing.accessoryData->IsForCompanion()) {
        DynamicErrorScreen::Say("Only companions can wear this.");
        co_return false;
    }
    auto* place = PlaceFor(thing);
    if (!place || !HasRequiredLevel(thing) || !co_await ConfirmTakeOff(place->Worn())) co_return false;
    if (!co_await Save(*place, thing.Id(), "EQUIPPED")) co_return false;
    if (!PlaceWhereWorn(thing)) PutOn(*place, thing);  // the server has not told what is worn now
    SoundManager::PlaySFX(place->kind == ItemSlot::Armor     ? "EquipArmor"
                          : place->kind == ItemSlot::Costume ? "SkillEquip"
                                                             : "WeaponEquip");
    co_return true;
}

TaskOf<bool> TakeOff(Thing thing) {
    if (thing.itemData) co_return co_await SetPotionEquipped(*thing.itemData, !equip);
    auto* place = PlaceWhereWorn(thing);
    if (!place) co_return false;
    bool inFight = GameInformation::SceneName != "Lobby" && GameInformation::SceneName != "Mine";
    if (thing.weaponItemData && inFight) {
        DynamicErrorScreen::Say("cant_unequip_weapon_text");
        co_return false;
    }
    if (!co_await ConfirmTakeOff(thing)) co_return false;
    co_return bool(co_await Save(*place, thing.Id(), "UNEQUIPPED"));
}

// --- After a bag was loaded

static void UpdatePotionSlots() {
    for (auto* slot : {&Store().potionSlotOne, &Store().potionSlotTwo}) slot->Put({});
    for (auto& potion : InventoryDataHandler::Instance().itemInventorySlot) {
        if (potion->itemStatus != Item::ItemStatus::EQUIPPED || potion->itemCount < 1) continue;
        (potion->effectType == Item::EffectType::HPREGEN ? Store().potionSlotOne : Store().potionSlotTwo).Put(potion);
    }
}

static void PutIntoFreePlace(const Thing& thing) {
    auto place = std::ranges::find_if(equipmentPlaces,
                                      [&](const EquipmentPlace& any) { return any.Fits(thing) && !any.Worn(); });
    if (place != equipmentPlaces.end()) place->SlotIn(Store()).Put(thing);
}

void UpdateWornThings(int kind) {
    if (kind == ItemSlot::Consumable) return UpdatePotionSlots();
    const List<Thing> bag = InventoryDataHandler::Instance().Things(kind);
    // Some servers leave out what is worn: it stays on. But costumes are all listed, and a worn one can be used up.
    const bool listsAll = kind == ItemSlot::Costume || std::ranges::any_of(bag, &Thing::IsWorn);
    for (auto& place : equipmentPlaces) {  // worn things keep their places
        if (place.kind != kind) continue;
        auto& slot = place.SlotIn(Store());
        auto same = std::find(bag.begin(), bag.end(), slot.Worn());
        if (same != bag.end())
            slot.Put(same->IsWorn() ? *same : Thing());
        else if (listsAll)
            slot.Put({});
    }
    for (auto& thing : bag)
        if (thing.IsWorn() && !PlaceWhereWorn(thing)) PutIntoFreePlace(thing);  // it was put on just now
    if (kind != ItemSlot::Accessory) UpdateCharacterLook();
}
