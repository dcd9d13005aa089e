// The market, where players sell things to each other. What a player has bought or earned comes by mail, and so does
// what nobody bought.
#pragma once
#include "game/items/Thing.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"

struct MarketListing {
    enum Type { Weapon = 1, Shirt, Gauntlet, Pants, Shoes, Companion, Fragment, Potion, Accessory };
    int id = 0, type = 0, stars = 0, upgrade = 0, count = 1, diamonds = 0;
    int level = 0, family = 0;  // a piece's required level; family 1: a piece from a raid
    std::int64_t gold = 0;      // the price for all of `count`; 0: not sold for gold
    std::string name;
    double until = 0;  // when it expires, by `Time::RealSecondsSinceStart`
    bool isOwn = false;

    std::string Title() const;  // such as "Iron Sword+3" or "Wood(5)"
    std::int64_t PriceForQuantity(int quantity) const {
        return quantity >= count ? gold : gold / std::max(count, 1) * quantity;
    }
    static List<MarketListing> Of(const Answer& answer);  // reads the answer of `Item_List`
};

struct Market_Instance : ServerRequestArea {
    enum Currency { Gold = 1, Diamonds };
    static constexpr int levelTooLowCode = -37;
    // `Buy_Item` shows no message for this code: its caller tells the player.
    static constexpr int alreadySoldCode = -120;

    static int ListingTypeOf(const Thing& thing);  // the number by which requests name the thing's kind
    TaskOf<Answer> Add_Item(Thing thing, std::int64_t gold, int duration, int count);
    TaskOf<Answer> Buy_Item(int marketID, Currency currency, int count);
    TaskOf<Answer> Edit_Price(int marketID, Currency currency, std::int64_t amount);
    TaskOf<Answer> Item_List();
    TaskOf<Thing> Item_View(int marketID);  // an empty `Thing` if the server refuses
    // Returns one of the player's own companions, as a trade partner would see it.
    TaskOf<Thing> CheckCompanion(int companionID);
};
