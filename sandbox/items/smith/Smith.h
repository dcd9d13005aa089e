// What all work at the smith has in common: the stones that it takes, prices and chances.
#pragma once
#include <map>

#include "sandbox/items/Deal.h"

namespace sandbox {

struct Smith {
    struct Stone {
        int kind = 0, count = 0;  // count 0: this cannot be done
    };
    enum Process { LimitBreak, Fusion, Reforge, Transcendence };
    // The stone that a step takes. `equipment`: 1 weapon, 2 armour, 0 for all but limit breaks; `step`: the piece's
    // grade, its level, or ten times its tier and its stars; `position`: the stone's number, if a step takes or offers
    // several.
    static Stone Needs(int equipment, Process process, int step, int position);
    static constexpr int maxOptions = 6;
    static void UnlockOption(Deal& deal, OwnedPiece& piece, int number);  // adds an option that the piece does not have
    static void LevelUpOption(Line& line);
    static std::int64_t Price(const Deal& deal, double base);        // less with levels in the craft `Saving`
    static double Chance(const Deal& deal, int craft, double base);  // better with levels in `craft`
    static bool Try(Deal& deal, double chance);  // whether an upgrade succeeds; counts for the daily missions

    // Scripts that serve several kinds of things: 1 weapons, 2 armour, 3 companions. Each kind's folder adds its own.
    using ScriptsByType = std::map<int, void (*)(ScriptCall& call)>;
    // copies: for other things than weapons and armour
    static inline ScriptsByType upgradeScripts, oneTouchUpgradeScripts, copies;
};

}  // namespace sandbox
