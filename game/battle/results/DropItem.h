// A reward that drops at the end of a won stage.
#pragma once
#include <cstdint>

#include "game/core/Game.h"

struct DropItem {
    enum class Grade { EMPTY, ONESTAR, TWOSTAR, THREESTAR, FOURSTAR, FIVESTAR, SIXSTAR, SEVENSTAR, SIZE };
    enum Kind { Weapon = 1, Armor, Companion, Consumable, Material, Currency, EventItem = 9 };

    std::string dropName;
    Grade dropGrade = Grade::EMPTY;
    int requiredLevel = 0;
    int assetType = Weapon;  // a `Kind`; the server uses the same numbers
    int equipmentLevel = 0;
    std::int64_t itemCount = 0;

    static std::string Bundle(int kind);  // name of the asset bundle with such an item's picture
    // called when an event item drops: its bag must be loaded again
    static inline std::function<void()> onEventItemDropped;
};
