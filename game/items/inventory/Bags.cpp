// What all bags have in common: whether they are up to date, loading them, and whether there is room.
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Display.h"
#include "game/items/Thing.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/slots/ItemSlot.h"
#include "game/net/BagReloader.h"
#include "game/ui/DynamicYesPopUpScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;
using Handler = InventoryDataHandler;

template <bool Handler::*flag>
static bool& Fresh() {
    return Handler::Instance().*flag;
}

std::array<Handler::Bag, 7>& Handler::Bags() {
    using enum InventoryType;
    static std::array<Bag, 7> bags{{
        {ItemSlot::Weapon, renewInventory::Weapons, WEAPON, Fresh<&Handler::firstLoadWeapon>,
         Weapon_UnlockInventory_Count, "NO_SPACE_WEAPON_INVENTORY"},
        {ItemSlot::Armor, renewInventory::Armor, ARMOR, Fresh<&Handler::firstLoadArmor>, Armor_UnlockInventory_Count,
         "NO_SPACE_ARMOR_INVENTORY"},
        {ItemSlot::Accessory, renewInventory::Accessories, ACCESSORY, Fresh<&Handler::firstLoadAccessory>,
         Accessory_UnlockInventory_Count, "NO_SPACE_ACCESSORY_INVENTORY"},
        {ItemSlot::Consumable, renewInventory::Consumables, CONSUMABLE, Fresh<&Handler::firstLoadItem>,
         Consumables_UnlockInventory_Count, "NO_SPACE_CONSUMABLE_INVENTORY"},
        {ItemSlot::Material, renewInventory::Materials, MATERIAL, Fresh<&Handler::firstLoadMaterial>,
         Material_UnlockInventory_Count, "NO_SPACE_MARTERIAL_INVENTORY"},
        {ItemSlot::Costume, renewInventory::Costumes, COSTUME, Fresh<&Handler::firstLoadArmorCostume>,
         Costum_UnlockInventory_Count, "NO_SPACE_COSTUM_INVENTORY"},
        {ItemSlot::Companion, companions, COMPANION,
         []() -> bool& { return PetInventoryDataHandler::Instance().isFirstLoadPetInventory; },
         Companion_UnlockInventory_Count, "NO_SPACE_COMPANION_INVENTORY"},
    }};
    return bags;
}

const Handler::Bag& Handler::BagForKind(int itemKind) {
    for (auto& bag : Bags())
        if (bag.kind == itemKind) return bag;
    Fail("no bag holds things of kind " + std::to_string(itemKind));
}

bool Handler::InventoryFullCheck(InventoryType inventoryType, int LessSlot) {
    for (auto& bag : Bags()) {
        if (bag.type != inventoryType) continue;
        int freeSlots = bag.size - Things(bag.kind).Count();
        if (freeSlots > LessSlot) return false;
        DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Other, bag.full);
    }
    return true;
}

void Handler::MarkBagsStale(int sum) {
    for (auto& bag : Bags())
        if (sum & bag.requestBit) {
            bag.isFresh() = false;
            bag.changes++;
        }
}

static int StaleBags(int sum) {
    for (auto& bag : Handler::Bags())
        if (bag.isFresh()) sum &= ~bag.requestBit;
    return sum;
}

static Task Load(int stale, bool openLoading) {
    if (int bags = stale & Handler::everything) co_await renewInventory::LoadInventoryData(bags, openLoading);
    if (stale & Handler::companions) co_await PetInventoryDataHandler::Instance().LoadCompanionInventoryData();
}

Task Handler::LoadInventoryData(int sum, bool openLoading) {
    static TaskHandle loading;
    co_await Until([] { return !loading.Running(); });
    int stale = StaleBags(sum);
    if (!stale) co_return;
    loading = CoroutineHandler::Instance()->RunCoroutine(Load(stale, openLoading));
    co_await Until([] { return !loading.Running(); });
    bool hasLoadedSome = StaleBags(stale) != stale;
    if (hasLoadedSome) UIScreenManager::Redraw();
}

static const bool bagHooksRegistered = [] {
    BagReloader::markBagsStale = [](int bags) { InventoryDataHandler::Instance().MarkBagsStale(bags); };
    BagReloader::reloadStaleBags = [](int bags) { return InventoryDataHandler::Instance().LoadInventoryData(bags); };
    return true;
}();
