// The character's bags: in each as many slots as it has unlocked, with a record in every one. Companions have a list of
// their own.
#pragma once
#include "game/core/records/AccessoryItem.h"

struct Thing;

class InventoryDataHandler {
public:
    enum class InventoryType { WEAPON, ARMOR, CONSUMABLE, MATERIAL, COMPANION, ACCESSORY, COSTUME };
    static InventoryDataHandler& Instance();

    struct Bag {         // one bag, many numbers
        int kind;        // ItemSlot::Kind
        int requestBit;  // of requests
        InventoryType type;
        bool& (*isFresh)();
        const int& size;
        const char* full;  // what the player is told when it is
        int changes = 0;   // how often the server's may have changed
    };
    static std::array<Bag, 7>& Bags();
    static const Bag& BagForKind(int itemKind);

    // Asks for those of the sum that are stale (64: companions), in one request. Waits for a load under way; tries
    // once.
    Task LoadInventoryData(int bags = everything, bool openLoading = true);
    void MarkBagsStale(int bags);                                            // the server's have changed
    bool InventoryFullCheck(InventoryType inventoryType, int LessSlot = 0);  // no more room than that: told as well

    static constexpr int everything = 63, companions = 64;

    List<Shared<WeaponItem>> weaponInventorySlot;
    List<Shared<ArmorItem>> armorInventorySlot, armorCostumeInventorySlot;
    List<Shared<Item>> itemInventorySlot;
    List<Shared<MaterialItem>> materialInventorySlot;
    List<Shared<AccessoryItem>> accessoryItemSlot;
    List<Shared<JewelItem>> jewelsInventorySlot;

    // Whether the bag holds what the server has.
    bool firstLoadWeapon = false, firstLoadArmor = false, firstLoadItem = false, firstLoadJewel = false,
         firstLoadMaterial = false, firstLoadAccessory = false, firstLoadArmorCostume = false, firstLoadEvent = false;

    // Back to free slots only.
    void InitializeWeaponTab();
    void InitializeArmorTab();
    void InitializeArmorCostume();
    void InitializeItemsTab();
    void InitializeJewelsTab();
    void InitializeMaterialTab();
    void InitializeAccessoryTab();  // these stay, as far as there is room
    void InitializeAllTabs();
    void Clear();  // before another character's things come; the tables below stay

    // Into the free slots, in order; what finds none is left out.
    void AddItem(const List<Shared<WeaponItem>>& items);
    void AddItem(bool isCostume, const List<Shared<ArmorItem>>& items);
    Shared<AccessoryItem> GetAccessory(int inventoryID) const;

    List<Thing> Things(int kind) const;                      // all that lies there, worn ones too; companions as well
    int OwnedMaterialCount(int material_EquipmentID) const;  // of a material, in all its stacks

    static std::string TranslateItemName(const std::string& name, bool isUniliteral = false);
    static Color GradeColor(std::string_view grade);

    // --- What there is to know of gemstones and materials. The lists of a group belong together by position.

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
