// Paying with money, on every panel that sells for it. The phone's store takes the money, our server gives what was
// bought, and only then is the store told that the purchase is done: until then it reports the purchase again.
//
//   Task PackScreen::Buy(std::string product) {  // StartTask(Work(Buy(product)))
//       if (co_await Store::Buy(product)) OnBack();
//   }
#pragma once
#include "game/core/Game.h"

struct Store {
    static TaskOf<bool> Buy(std::string product);          // false: nothing was bought, and the player knows why
    static void Offer(const List<std::string>& products);  // tells the phone's store the ids of more products
    static void Restore() { Offer({}); }                   // makes the store report again what was paid but never given
};
