// A thing as the events of a trade tell it, and whether it may change hands at all.
#pragma once
#include "engine/data/JsonValue.h"
#include "game/items/Thing.h"

struct Offer {
    enum Type { Weapon = 1, Armor, Potion = 4, Material };
    static int TypeOf(const Thing& thing);  // 0: cannot be offered face to face
    static JsonValue ThingToJson(const Thing& thing, int count);
    static Thing Whole(const Thing& thing);   // with its option lines, which lie elsewhere for own pieces
    static Thing Read(const JSONNode& told);  // none: of a type that nobody knows

    // Empty: it may. On the market these are other words, and companions and jewels go there, too.
    static std::string WhyNotTradable(const Thing& thing, bool onMarket);
    static int MaxCount(const Thing& thing);  // of a stack; the last keys stay
};
