// What players may give each other on the market, in a direct trade or for their guild's funds.
#pragma once
#include "sandbox/items/Parcel.h"

namespace sandbox {

struct TradeRules {
    // Otherwise players could make new characters only to get the things that these begin with.
    static constexpr int minLevel = 20;
    static constexpr const char* levelTooLowText = "Only players level 20 and above can use this feature.";
    static constexpr int banned = -72;  // the code for things that can't be traded
    static bool IsUntradable(int kind);
    // Like `Parcel::Take`, but also returns an error code for untradable things and for the last weapon.
    static int Take(Parcel& parcel, Belongings& from, BagBit bag, int id, int count = 1);
    // Puts the stamina that the character may sell among the materials, where it is a thing called key. Call it before
    // something is taken.
    static void AddSellableKeys(const Character& character, Belongings& own);
    // Removes these keys again, and takes from the character's stamina what is in `taken`. Call it before the bag is
    // saved.
    static void RemoveSellableKeys(Character& character, Belongings& own, Parcel& taken);
};

}  // namespace sandbox
