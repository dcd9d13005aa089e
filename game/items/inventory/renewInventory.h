// The bags as the server sends them: loading them, and reading them from any answer that carries some.
#pragma once
#include "engine/data/Json.h"
#include "game/items/inventory/InventoryDataHandler.h"

struct renewInventory {
    enum Bags { Weapons = 1, Armor = 2, Accessories = 4, Consumables = 8, Materials = 16, Costumes = 32 };
    // Asks for the bags of the sum in one request.
    static Task LoadInventoryData(int inventoryType, bool openLoading = true);

    // Each looks for its bag in `data` and fills it anew. With `checkRetCode`, a code below 1 is returned and changes
    // nothing.
    static int WeaponSetting(const JSONNode& data, bool checkRetCode);
    static int ArmorSetting(const JSONNode& data, bool checkRetCode);
    static int AccessorySetting(const JSONNode& data, bool checkRetCode);
    static int ItemSetting(const JSONNode& data, bool checkRetCode);                     // and the purse
    static int MaterialSetting(const JSONNode& data, bool checkRetCode, int mType = 0);  // 1: `data` is the bag itself
    static int CostumeSetting(const JSONNode& data, bool checkRetCode);
};
