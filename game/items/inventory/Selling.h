// What leaves the bags: for gold, or broken down into fragments.
#pragma once
#include "game/items/Thing.h"
#include "game/net/Ask.h"

struct Selling {
    static std::int64_t Price(const Thing& thing, int count = 0);   // of one, or of so many; 0: all of the stack
    static std::int64_t PriceWithTradingSkill(std::int64_t price);  // what a trader's skill makes of it

    static TaskOf<Answer> Sell(List<Thing> things, int count = 0);   // so many of each stack; 0: all
    static bool ShowWhyUnsellable(const Thing& thing, bool toSell);  // the player has been told why
    static bool LeavesNoWeapon(const List<Thing>& things);           // told, too: who has none gets to no stage
    static const char* SaleWarning(
        const Thing& thing);  // what has been put into it, as a question before it is sold; or ""
    static std::string ImprovementsText(
        const List<Thing>& things);  // the same, named: a line for each thing that has something
    static std::string LossWarning(const List<Thing>& things);  // as a question before they are broken down; or ""
    static TaskOf<bool> ConfirmLoss(List<Thing> things);        // asks only if there is something to lose
    static bool CanDismantle(const Thing& thing);
    static TaskOf<Answer> Dismantle(List<Thing> things);  // "weapon_fragment_count", "armor_fragment_count"
};
