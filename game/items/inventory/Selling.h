// Selling things for gold, and breaking them down into fragments.
#pragma once
#include "game/items/Thing.h"
#include "game/net/Ask.h"

struct Selling {
    static std::int64_t Price(const Thing& thing, int count = 0);   // for `count` of the stack; 0: for all of it
    static std::int64_t PriceWithTradingSkill(std::int64_t price);  // with the bonus of the trading skill

    static TaskOf<Answer> Sell(List<Thing> things, int count = 0);  // `count` of each stack; 0: all of it
    // Returns why the thing cannot be sold (`toSell`) or broken down; "" if it can.
    static std::string WhyUnsellable(const Thing& thing, bool toSell = true);
    // If the thing cannot be sold (`toSell`) or broken down, tells the player why and returns true.
    static bool ShowWhyUnsellable(const Thing& thing, bool toSell = true);
    // If the character would have no weapon left, tells the player that the last one cannot be sold and returns true.
    static bool RefuseLastWeapon(const List<Thing>& things);
    // Returns the question to ask before a thing is sold that is improved or of the highest grade, as a key for
    // translation; "" for all other things.
    static std::string SaleWarning(const Thing& thing);
    // Returns a line for each of these things, with its grade and improvements.
    static std::string ImprovementsText(const List<Thing>& things);
    // Returns the question to ask before such things are broken down, in the player's language; "" if there are none.
    static std::string ImprovementLossWarning(const List<Thing>& things);
    // Returns those of the words that apply, such as "[High Grade] [Upgraded]": why things are too good to be used up.
    static std::string JoinWarnings(const List<std::pair<bool, const char*>>& words);
    // Asks the player if improvements would be lost. Returns true if none would be, or if the player agrees.
    static TaskOf<bool> ConfirmImprovementLoss(List<Thing> things);
    static bool CanDismantle(const Thing& thing);
    static TaskOf<Answer> Dismantle(List<Thing> things);  // the answer tells how many fragments came out
};
