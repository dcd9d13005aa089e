// The character's bags: each has a record for every slot that is unlocked, an empty one for a free slot. Companions are
// kept in PetInventoryDataHandler.
#pragma once
#include "game/core/records/AccessoryItem.h"

struct Thing;

class InventoryDataHandler {
public:
    enum class InventoryType { WEAPON, ARMOR, CONSUMABLE, MATERIAL, COMPANION, ACCESSORY, COSTUME };
    static InventoryDataHandler& Instance();

    struct Bag {         // what the client knows about one bag
        int kind;        // ItemSlot::Kind
        int requestBit;  // stands for this bag in sums like the one for `LoadInventoryData`
        InventoryType type;
        bool& (*isFresh)();
        const int& size;
        const char* messageWhenFull;  // a key for translation
        int changes = 0;              // goes up whenever the server's bag may have changed
    };
    static std::array<Bag, 7>& Bags();
    static const Bag& BagForKind(int itemKind);

    // Loads those of the bags that are stale. `bags` is the sum of their request bits. Waits first until an earlier
    // load has ended. If the load fails, the bags stay stale.
    Task LoadInventoryData(int bags = everything, bool openLoading = true);
    void MarkBagsStale(int bags);  // call it when the server's bags have changed
    // Returns true if no more than `LessSlot` slots are free, and tells the player that the bag is full.
    bool InventoryFullCheck(InventoryType inventoryType, int LessSlot = 0);

    static constexpr int everything = 63, companions = 64;

    List<Shared<WeaponItem>> weaponInventorySlot;
    List<Shared<ArmorItem>> armorInventorySlot, armorCostumeInventorySlot;
    List<Shared<Item>> itemInventorySlot;
    List<Shared<MaterialItem>> materialInventorySlot;
    List<Shared<AccessoryItem>> accessoryItemSlot;
    List<Shared<JewelItem>> jewelsInventorySlot;

    // For each bag: whether the client's copy is up to date.
    bool firstLoadWeapon = false, firstLoadArmor = false, firstLoadItem = false, firstLoadJewel = false,
         firstLoadMaterial = false, firstLoadAccessory = false, firstLoadArmorCostume = false, firstLoadEvent = false;

    // Each of these empties one bag, so that only free slots are left.
    void InitializeWeaponTab();
    void InitializeArmorTab();
    void InitializeArmorCostume();
    void InitializeItemsTab();
    void InitializeJewelsTab();
    void InitializeMaterialTab();
    void InitializeAccessoryTab();  // an exception: keeps the accessories for which there is room
    void InitializeAllTabs();
    void Clear();  // empties all bags before another character enters play; the tables below stay

    // Puts the things into the free slots, in order. Things without a free slot are left out.
    void AddItem(const List<Shared<WeaponItem>>& items);
    void AddItem(bool isCostume, const List<Shared<ArmorItem>>& items);
    Shared<AccessoryItem> GetAccessory(int inventoryID) const;

    List<Thing> Things(int kind) const;                      // all things of a kind, worn ones too; also companions
    int OwnedMaterialCount(int material_EquipmentID) const;  // how many of a material the player owns, in all stacks

    static std::string TranslateItemName(const std::string& name, bool isUniliteral = false);
    static Color GradeColor(std::string_view grade);

    // --- Tables of gemstones and materials. In lists that are declared together, the same index means the same stone.

    List<std::string> availableGemStonesID, availableGemStones, availableGemStoneTypes,
        availableGemStoneUpgradeIncrement, availableGemStoneStatValue, availableGemstoneNavigationTypes,
        availableGemstoneDesc;
    List<std::string> availableGemStoneFragmentsID, availableGemStoneFragments, availableFragmentStageDrops,
        availableFragmentNavigationTypes, availableFragmentDesc;
    List<std::string> availableEnhancementMaterialsID, availableEnhancementMaterials, availableEnhancementMaterialDesc,
        availableEnhancementStageDrops, availableEnhancementNavigationTypes;
    // What it takes to open a socket, by the piece's grade and the socket's number.
    List<std::string> unlockGemstoneStarGrade, unlockGemstoneMoonstoneRequired, unlockGemstoneSunstoneRequired,
        unlockGemstoneGoldRequired;
    List<int> unlockGemstoneEquipmentSlot;
    List<std::string> createAndinsertGemstoneRequiredLevel, createAndinsertGemstoneFragRequired;

    static constexpr int potionIDArray[] = {253, 254, 255, 257, 258, 259, 352, 353};
};
