// What all bags have in common: whether they are up to date, loading them, and whether there is room.
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Account.h"
#include "game/core/state/Display.h"
#include "game/items/Thing.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/equipment/Wearing.h"
#include "game/items/equipment/WornLook.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/slots/ItemSlot.h"
#include "game/net/BagReloader.h"
#include "game/net/CharacterData.h"
#include "game/ui/DynamicYesPopUpScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;
using Handler = InventoryDataHandler;

// Each bag has a flag that says whether the client's copy of it is up to date. This returns the one that is given.
template <bool Handler::*flag>
static bool& FreshFlag() {
    return Handler::Instance().*flag;
}
static bool& FreshFlagOfCompanions() { return PetInventoryDataHandler::Instance().isFirstLoadPetInventory; }

std::array<Handler::Bag, 7>& Handler::Bags() {
    using enum InventoryType;
    // `isFresh` returns the bag's flag: true while the client's copy is up to date. `size` refers to the variable that
    // is given here, so it grows when the player enlarges the bag.
    static std::array<Bag, 7> bags{{
        {.kind = ItemSlot::Weapon,
         .requestBit = renewInventory::Weapons,
         .type = WEAPON,
         .isFresh = FreshFlag<&Handler::firstLoadWeapon>,
         .size = Weapon_UnlockInventory_Count,
         .messageWhenFull = "NO_SPACE_WEAPON_INVENTORY"},
        {.kind = ItemSlot::Armor,
         .requestBit = renewInventory::Armor,
         .type = ARMOR,
         .isFresh = FreshFlag<&Handler::firstLoadArmor>,
         .size = Armor_UnlockInventory_Count,
         .messageWhenFull = "NO_SPACE_ARMOR_INVENTORY"},
        {.kind = ItemSlot::Accessory,
         .requestBit = renewInventory::Accessories,
         .type = ACCESSORY,
         .isFresh = FreshFlag<&Handler::firstLoadAccessory>,
         .size = Accessory_UnlockInventory_Count,
         .messageWhenFull = "NO_SPACE_ACCESSORY_INVENTORY"},
        {.kind = ItemSlot::Consumable,
         .requestBit = renewInventory::Consumables,
         .type = CONSUMABLE,
         .isFresh = FreshFlag<&Handler::firstLoadItem>,
         .size = Consumables_UnlockInventory_Count,
         .messageWhenFull = "NO_SPACE_CONSUMABLE_INVENTORY"},
        {.kind = ItemSlot::Material,
         .requestBit = renewInventory::Materials,
         .type = MATERIAL,
         .isFresh = FreshFlag<&Handler::firstLoadMaterial>,
         .size = Material_UnlockInventory_Count,
         .messageWhenFull = "NO_SPACE_MARTERIAL_INVENTORY"},
        {.kind = ItemSlot::Costume,
         .requestBit = renewInventory::Costumes,
         .type = COSTUME,
         .isFresh = FreshFlag<&Handler::firstLoadArmorCostume>,
         .size = Costum_UnlockInventory_Count,
         .messageWhenFull = "NO_SPACE_COSTUM_INVENTORY"},
        {.kind = ItemSlot::Companion,
         .requestBit = companions,
         .type = COMPANION,
         .isFresh = FreshFlagOfCompanions,
         .size = Companion_UnlockInventory_Count,
         .messageWhenFull = "NO_SPACE_COMPANION_INVENTORY"},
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
        DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Other, bag.messageWhenFull);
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

// A server may list only what is not worn. Then only the character's data tell what the smith has made of worn things.
static Task LoadUnlistedWornThings(int bags) {
    auto isUnlisted = [bags](const EquipmentPlace& place) {
        const Handler::Bag& bag = Handler::BagForKind(place.kind);
        const bool wasLoaded = (bags & bag.requestBit) && bag.isFresh();
        return wasLoaded && place.Worn() && !Handler::Instance().Things(place.kind).Contains(place.Worn());
    };
    if (std::ranges::none_of(equipmentPlaces, isUnlisted)) co_return;
    auto read = [isUnlisted](const JSONNode& character) {
        for (auto& place : equipmentPlaces)
            if (isUnlisted(place)) place.SlotIn(EquipmentDataHandlerVer2::Instance()).Put({});
        for (const char* section : {"Equipped_Items", "EquippedItems_Accessory", "Equipped_Gemstons"})
            CharacterData::Read(section, character);
        UpdateCharacterLook();
    };
    constexpr bool isMine = true;
    co_await CharacterData::Character_Basic_Info(read, UserIDRandNumber, FinalUsername, isMine);
}

static Task Load(int stale, bool openLoading) {
    if (int bags = stale & Handler::everything) {
        co_await renewInventory::LoadInventoryData(bags, openLoading);
        co_await LoadUnlistedWornThings(bags);
    }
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
