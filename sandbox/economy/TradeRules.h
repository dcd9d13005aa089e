// What may go from one player to another at all: the market, the trade face to face and guilds' funds ask here.
#pragma once
#include "sandbox/items/Parcel.h"

namespace sandbox {

struct TradeRules {
    static constexpr int minLevel = 20;  // nobody lives on new characters' gifts
    static constexpr const char* levelTooLowText = "Only players level 20 and above can use this feature.";
    static bool IsUntradable(int kind);
    // Out of the bag, as `Parcel::Take` does; nobody is left without a weapon.
    static int Take(Parcel& parcel, Belongings& from, BagBit bag, int id, int count = 1);
    // Stamina above what everybody keeps lies among the materials, as keys: put there before something is taken, and
    // away again before the bag is saved.
    static void AddSellableKeys(const Character& character, Belongings& own);
    static void RemoveSellableKeys(Character& character, Belongings& own, Parcel& taken);
};

}  // namespace sandbox
