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
    struct Drops {
        std::vector<Find> finds;
        int fullBagCode = 0;  // the error code of a bag that had no room for a drop; 0: everything had room
    };
    // Rolls the drops of a stage that was won, and puts into the bags what has room there.
    static Drops RollDrops(Deal& deal, int stage, bool isFirstClear);
    // Writes the drops into the answer, and how much room the bags still have.
    static void AnswerWithDrops(ScriptCall& call, const Deal& deal, const std::vector<Find>& finds);
};

}  // namespace sandbox
