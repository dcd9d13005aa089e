// Things and money on their way to somebody: what a letter carries, a listing holds, a trade exchanges, a shop gives.
//
//   Parcel gift{{Clears(2), {Gems, 10}, {ironSword}}};  // two stages' gold, ten diamonds, a sword made when opened
//   deal.Open(gift);  // refuses with the full bag's code: then nothing is given
#pragma once
#include "sandbox/items/Belongings.h"

namespace sandbox {

enum Money { Gold = -1, Gems = -2, Stamina = -3, Experience = -4, TenthClears = -5, EventItems = -6 };

struct Amount {
    int kind = 0;  // of the catalogue, or Money
    std::int64_t count = 1;
    Amount For(const Character& owner) const;  // clears are gold then
    std::string Name() const;                  // as answers tell it
    int ClientItemId() const;                  // its number there: money has some of its own
    BagBit Bag() const;                        // that it lies in; none for money
};
Amount Clears(double clears);  // the gold of so many stages, at one's level

struct Parcel {
    std::vector<Amount> amounts;  // made when it is opened, companions at their owner's level
    Belongings things;            // as they are, with gems and lines

    // Out of the bag, as they are: 1, or why not. Potions go by their kind, everything else by its own id.
    int Take(Belongings& from, int bag, int id, int count = 1);
    // 1, or the full bag's code: then nothing is given. Open first: what was found in `own` before is gone.
    int Open(Store& store, Character& owner, Belongings& own) const;
    int Bags() const;  // that it fills
    bool IsEmpty() const { return amounts.empty() && !Bags(); }
    std::vector<Parcel> Split(std::size_t maxThings) const;  // into several with so many kinds of things each
    static int BagFullCode(BagBit bag);
};

}  // namespace sandbox
