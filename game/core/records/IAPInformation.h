// What the store sells, by the places where it is offered.
#pragma once
#include "game/core/Game.h"

struct IAPInformation {
    static inline Dict<int, std::string> popUpShopItem;  // product ids: 39 diamonds, 40 stamina, 41 gold
};
