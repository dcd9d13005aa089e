// The bags as the server sends them: loading them, and reading them from any answer that carries some.
#pragma once
#include "engine/data/Json.h"
#include "game/items/inventory/InventoryDataHandler.h"

struct renewInventory {
    enum Bags { Weapons = 1, Armor = 2, Accessories = 4, Consumables = 8, Materials = 16, Costumes = 32 };
    // Loads the bags of a sum of `Bags`, in one request.
    static Task LoadInventoryData(int inventoryType, bool openLoading = true);

    // Each fills its bag anew from `data`. With `checkRetCode` it first looks at the answer's "retCode": if that is
    // below 1, the function returns it, and the bag stays as it was.
    static int WeaponSetting(const JSONNode& data, bool checkRetCode);
    static int ArmorSetting(const JSONNode& data, bool checkRetCode);
    static int AccessorySetting(const JSONNode& data, bool checkRetCode);
    static int ItemSetting(const JSONNode& data, bool checkRetCode);  // also reads gold, diamonds and stamina
    // `mType` 0: the bag is a member of `data`; 1: `data` is the bag itself.
    static int MaterialSetting(const JSONNode& data, bool checkRetCode, int mType = 0);
    static int CostumeSetting(const JSONNode& data, bool checkRetCode);
};
