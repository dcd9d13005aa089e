// What every smith asks for: stones by the game's own table, and gold.
#pragma once
#include <map>

#include "sandbox/items/Deal.h"

namespace sandbox {

struct Smith {
    struct Stone {
        int kind = 0, count = 0;  // none: this can't be done
    };
    enum Process { LimitBreak, Fusion, Reforge, Transcendence };
    // `equipment`: 1 weapon, 2 armour, for limit breaks only; `step`: grade, level, or tier and star.
    static Stone Needs(int equipment, Process process, int step, int position);
    static constexpr int maxOptions = 6;
    static void UnlockOption(Deal& deal, OwnedPiece& piece, int number);  // an option that it doesn't have yet
    static void LevelUpOption(Line& line);                                // by a level
    static std::int64_t Price(const Deal& deal, double base);             // less for who has learnt to save
    static double Chance(const Deal& deal, int craft, double base);       // better with each level of that craft
    static bool Try(Deal& deal, double chance);  // to upgrade a piece; counts for the day's missions

    // Scripts that serve several kinds of things: 1 weapons, 2 armour, 3 companions. Each kind's folder adds its own.
    using ScriptsByType = std::map<int, void (*)(ScriptCall& call)>;
    static inline ScriptsByType upgradeScripts, oneTouchUpgradeScripts,
        copies;  // the latter: of other things than pieces
};

}  // namespace sandbox
