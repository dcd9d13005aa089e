// What the mall sells for gold, diamonds and the like, by shelf.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"
#include "game/core/records/ItemMallData.h"

struct MallCatalogue {
    enum Type {  // as the server numbers them
        Stamina = 1,
        Gold = 2,
        Costumes = 4,  // only among the recommended products: costumes have a shop of their own
        Companions = 5,
        Fragments = 6,
        Consumables = 7,
        Tokens = 8,
        Buffs = 11,
        Options = 12,
        Equipments = 13,
        Events = 14,
        Materials = 15
    };
    static inline std::map<int, List<ItemMallData>> products;  // by type, in the server's order
    static inline List<ItemMallData> recommended;
    static void Read(const JSONNode& data);
    // Updates how many are left today, in a copy that an open window holds.
    static void RefreshProduct(ItemMallData& product);
};
