// Things and money on their way to a character: in a letter, on the market, in a trade, or from a shop.
//
//   Parcel gift{{Clears(2), {Gems, 10}, {ironSword}}};  // gold of two stages, ten diamonds, a new sword
//   deal.GiveAll(gift);  // if a bag is full, refuses and gives nothing
#pragma once
#include "sandbox/items/Belongings.h"

namespace sandbox {

enum Money { Gold = -1, Gems = -2, Stamina = -3, Experience = -4, TenthClears = -5, EventItems = -6 };

struct Amount {
    int kind = 0;  // a kind of the catalogue, or one of `Money`
    std::int64_t count = 1;
    Amount For(const Character& owner) const;  // the same amount, but clears as gold for this owner
    std::string Name() const;                  // the name that answers use for it
    int ClientItemId() const;                  // the item number by which the game knows it; money has one, too
    BagBit Bag() const;                        // the bag into which it goes; 0 for money
};
Amount Clears(double clears);  // the gold for clearing so many stages at the owner's level

struct Parcel {
    static constexpr int success = 1;  // what `Take` and `Open` return if nothing is wrong
    // Money, and things that are made when the parcel is opened. Companions then get their owner's level.
    std::vector<Amount> amounts;
    Belongings things;  // finished things, with their gems and options

    // Moves a thing, or `count` of a stack, out of the bag. Returns `success`, or the code with which to refuse. `id`
    // is a potion's kind, but the own id of anything else.
    int Take(Belongings& from, int bag, int id, int count = 1);
    // Gives everything to the owner and returns `success`; if a bag is full, gives nothing and returns that bag's code.
    // References to things in `own` are invalid afterwards.
    int Open(Store& store, Character& owner, Belongings& own) const;
    int Bags() const;  // the bags into which its contents go
    bool IsEmpty() const { return amounts.empty() && !Bags(); }
    std::vector<Parcel> Split(std::size_t maxThings) const;  // into parcels with at most so many things or stacks each
    static int BagFullErrorCode(BagBit bag);
};

}  // namespace sandbox
