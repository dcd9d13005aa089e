// What all work at the smith has in common: the stones that it takes, prices and chances.
#pragma once
#include <map>

#include "sandbox/items/Deal.h"

namespace sandbox {

struct Smith {
    struct Stone {
        int kind = 0, count = 0;  // count 0: the step is not possible
    };
    enum Process { LimitBreak, Fusion, Reforge, Transcendence };
    // Returns the stone that a step of `process` takes. `equipment`: 1 for weapons and 2 for armour in limit breaks,
    // otherwise 0. `step`: the piece's grade (LimitBreak), its level (Fusion), ten times its tier plus its stars
    // (Transcendence), or 0 (Reforge). `position`: the stone's number, from 0 on, if a step takes several stones or the
    // player can choose one.
    static Stone StoneNeeded(int equipment, Process process, int step, int position);
    // A weapon's strength is that of its weakest hit. These are its strongest hit and those against players, compared
    // with it.
    static constexpr double strongestHit = 1.4, weakestInDuel = .5, strongestInDuel = .7;
    static constexpr int maxOptions = 6;
    static void UnlockOption(Deal& deal, OwnedPiece& piece, int number);  // adds an option that the piece does not have
    static void LevelUpOption(Line& line);
    static std::int64_t ReducedPrice(const Deal& deal, double base);  // lower with each level in the craft `Saving`
    static double RaisedChance(const Deal& deal, int craft, double base);  // higher with each level in `craft`
    // draws whether an upgrade succeeds; each try counts for the daily missions
    static bool DrawSuccess(Deal& deal, double chance);

    // Functions for scripts that serve several kinds of things, by the kind: 1 weapons, 2 armour, 3 companions. The
    // source file of each kind adds its own.
    using ScriptsByType = std::map<int, void (*)(ScriptCall& call)>;
    // `copies` has no functions for weapons and armour, because the script copies these itself
    static inline ScriptsByType upgradeScripts, oneTouchUpgradeScripts, copies;
};

}  // namespace sandbox
