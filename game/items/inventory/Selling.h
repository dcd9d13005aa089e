// Selling things for gold, and breaking them down into fragments.
#pragma once
#include "game/items/Thing.h"
#include "game/net/Ask.h"

struct Selling {
    static std::int64_t Price(const Thing& thing, int count = 0);   // for `count` of the stack; 0: for all of it
    static std::int64_t PriceWithTradingSkill(std::int64_t price);  // with the bonus of the trading skill

    static TaskOf<Answer> Sell(List<Thing> things, int count = 0);   // `count` of each stack; 0: all of it
    static bool ShowWhyUnsellable(const Thing& thing, bool toSell);  // true: it cannot go, and the player was told why
    // True: no weapon would be left. The player was told: stages need one.
    static bool LeavesNoWeapon(const List<Thing>& things);
    // a question before an improved thing is sold, as a key of the texts; or ""
    static const char* SaleWarning(const Thing& thing);
    // a line for each improved thing, with its improvements
    static std::string ImprovementsText(const List<Thing>& things);
    // the same as a question before breaking down; or ""
    static std::string ImprovementLossWarning(const List<Thing>& things);
    static TaskOf<bool> ConfirmImprovementLoss(List<Thing> things);  // asks only if there is something to lose
    static bool CanDismantle(const Thing& thing);
    static TaskOf<Answer> Dismantle(List<Thing> things);  // answer: "weapon_fragment_count", "armor_fragment_count"
};
