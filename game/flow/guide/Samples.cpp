#include "game/flow/guide/Samples.h"

#include "game/core/records/ArenaStaticData.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"

// --- An opponent

static bool MeetsSample() {
    using Data = ArenaStaticData;
    if (!SampleArena::isMet) return false;
    Data::arenaEnemyRandID = 0, Data::arenaEnemyChGen = GameInformation::CharacterPlayer;
    Data::arenaEnemyName = Localization::Localize("Arena sample enemy");
    Data::arenaEnemyLevel = 1, Data::arenaEnemyScore = 1000;
    return true;
}
static const bool meets = (ArenaStaticData::meetsSample = MeetsSample, true);

// --- A sword and its stones

constexpr int swordId = -1;
static InventoryDataHandler& Bags() { return InventoryDataHandler::Instance(); }

Thing SampleTier::Sword() { return Thing::Find(ItemSlot::Weapon, swordId); }
bool SampleTier::IsReforged() {
    auto sword = Sword().Piece();
    return sword && (sword->currentExp >= sword->requiredExp || sword->itemUpgradeLevel);
}
bool SampleTier::HasRisen() { return Sword() && Sword().Piece()->itemUpgradeLevel; }

static Shared<MaterialItem> Stones(int id, const char* name, int count) {
    auto stones = Shared<MaterialItem>::New();
    stones->itemID = id, stones->material_EquipmentID = id, stones->materialName = name;
    stones->materialCount = count, stones->slotState = ParentInventorySlotData::SlotState::FULL;
    return stones;
}

void SampleTier::PutIntoBags() {
    if (Sword()) return;
    Bags().InitializeWeaponTab(), Bags().InitializeMaterialTab();
    auto sword = Shared<WeaponItem>::New();
    sword->itemID = swordId, sword->itemName = "Crimson Sword", sword->itemGrade = ItemGrade::SEVENSTAR;
    sword->itemLevel = 75, sword->itemMaxUpgradeLevel = 2, sword->requiredExp = 6000;
    sword->attackMinValue = 53041444607, sword->attackMaxValue = 66301805759;
    sword->itemStatus = ItemStatus::UNEQUIPPED;
    Bags().AddItem({sword});
    Bags().materialInventorySlot.at(0) = Stones(771, "Moon Dew", 100);
    Bags().materialInventorySlot.at(1) = Stones(799, "sage stone", 1);
    Bags().firstLoadWeapon = Bags().firstLoadMaterial = true;
}

void SampleTier::TakeFromBags() {
    if (!Sword()) return;
    Bags().InitializeWeaponTab(), Bags().InitializeMaterialTab();
    Bags().MakeStale(Bags().BagOf(ItemSlot::Weapon).bit | Bags().BagOf(ItemSlot::Material).bit);
}
