// What a stage gives. The preview, the drops, and panels that say where a thing is found use the same list.
#pragma once
#include <vector>

#include "sandbox/items/Deal.h"

namespace sandbox {

struct Prize {
    enum Type { Weapon = 1, Armor, Companion, Potion, Material, Gold };
    Type type;
    int kind;  // the thing's id in the catalogue
    double chance;
    int count = 1;
};

struct Loot {
    static std::vector<Prize> Of(int stage);  // what this stage can give; stages count from 0 through all maps

    // A drop that the player got.
    struct Find {
        Prize prize;
        int upgrade = 0, level = 0;  // upgrade: of a piece; level: of a companion
    };
    // Rolls the drops of a stage that was won, puts into the bags what has room there, and returns it. If a bag has no
    // room for a drop, sets `fullBagCode` to that bag's error code.
    static std::vector<Find> RollDrops(Deal& deal, int stage, bool firstTime, int& fullBagCode);
    // Writes the drops into the answer, and how much room the bags still have.
    static void AnswerWithDrops(ScriptCall& call, const Deal& deal, const std::vector<Find>& finds);
};

}  // namespace sandbox
