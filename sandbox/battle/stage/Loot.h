// What a stage gives: one list for the preview, the drops, and whoever says where a thing comes from.
#pragma once
#include <vector>

#include "sandbox/items/Deal.h"

namespace sandbox {

struct Prize {
    enum Type { Weapon = 1, Armor, Companion, Potion, Material, Gold };
    Type type;
    int kind;  // in the catalogue
    double chance;
    int count = 1;
};

struct Loot {
    static std::vector<Prize> Of(int stage);  // counted from 0 through all maps

    // Rolls for a clear, and puts into the bags what has room there. `full`: the code of a bag that had none, or 0.
    struct Find {
        Prize prize;
        int upgrade = 0, level = 0;  // of a piece; of a companion
    };
    static std::vector<Find> RollDrops(Deal& deal, int stage, bool firstTime, int& fullBagCode);
    static void AnswerDrops(ScriptCall& call, const Deal& deal,
                            const std::vector<Find>& finds);  // and how much room is left
};

}  // namespace sandbox
