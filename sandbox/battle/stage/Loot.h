// What a stage gives. The preview, the drops, and panels that say where a thing is found use the same list.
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

    // Rolls the drops of a stage that was won, and puts into the bags what has room there. Sets `fullBagCode` if a bag
    // has none.
    struct Find {
        Prize prize;
        int upgrade = 0, level = 0;  // upgrade: of a piece; level: of a companion
    };
    static std::vector<Find> RollDrops(Deal& deal, int stage, bool firstTime, int& fullBagCode);
    // also answers how much room the bags have
    static void AnswerWithDrops(ScriptCall& call, const Deal& deal, const std::vector<Find>& finds);
};

}  // namespace sandbox
