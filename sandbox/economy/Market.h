// What is for sale on the market.
#pragma once
#include "engine/core/ClassInfo.h"
#include "sandbox/items/Parcel.h"

namespace sandbox {

struct Listing {
    int id = 0, seller = 0;  // the number of a character, maybe a villager
    std::string by;          // its name
    int type = 0, count = 1;
    Parcel parcel;
    std::int64_t gold = 0, since = 0, until = 0;  // for all of it
    static constexpr const char* all = "market/";
    static std::string Key(int id);
};
RECORD(Listing, id, seller, by, type, count, parcel, gold, since, until)

void CloseEndedListings(ScriptCall& call);  // letters tell what was sold meanwhile, or has come back

}  // namespace sandbox
