// Converts things to and from the events of a trade, and tells whether they can be traded at all.
#pragma once
#include "engine/data/JsonValue.h"
#include "game/items/Thing.h"

struct Offer {
    enum Type { Weapon = 1, Armor, Potion = 4, Material };
    static int TradeTypeOf(const Thing& thing);  // 0: cannot be traded directly
    static JsonValue ThingToJson(const Thing& thing, int count);
    static Thing Whole(const Thing& thing);   // adds the option lines, which the player's own equipment keeps elsewhere
    static Thing Read(const JSONNode& json);  // an empty `Thing` if its type is unknown

    enum Way { Directly, OnMarket };
    // Returns why the thing cannot be traded; "" if it can. The market also takes companions and accessories, and has
    // other messages.
    static std::string WhyNotTradable(const Thing& thing, Way way);
    static int MaxCount(const Thing& thing);  // how many of a stack can be traded: all, but 500 of the keys must stay
};
