// What smithing costs, and buying what is missing for it.
#pragma once
#include "game/core/Game.h"

struct Need {
    int material = 0, count = 0, product = 0;  // how many are missing, and what the shop sells them as
};
// Asks, buys and calls `bought`, also when the asker is gone. "Coming Soon!" while there is no shop.
void OfferMissing(List<Need> needs, std::function<void()> bought);
int PriceOf(const List<Need>& needs);  // in diamonds, with what is off for many

std::int64_t SmithPrice(std::int64_t base);  // in gold: 4 % less for each level of the skill
