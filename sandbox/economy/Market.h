// What is for sale on the market.
#pragma once
#include "engine/core/ClassInfo.h"
#include "sandbox/items/Parcel.h"

namespace sandbox {

struct Listing {
    // `seller`: the character's number. Characters that the servers invented (`Villagers`) sell, too.
    int id = 0, seller = 0;
    std::string by;  // the seller's name
    int type = 0, count = 1;
    Parcel parcel;
    // gold: the price of all that is left; since, until: when it was listed, and when it expires
    std::int64_t gold = 0, since = 0, until = 0;
    static constexpr const char* all = "market/";
    static std::string Key(int id);
};
RECORD(Listing, id, seller, by, type, count, parcel, gold, since, until)

// Removes listings that have expired, or that a character invented by the servers buys. Sends the letters about them.
void CloseEndedListings(ScriptCall& call);

}  // namespace sandbox
