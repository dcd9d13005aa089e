// What sockets and gems cost, by the tables of the game's data.
#pragma once
#include "game/core/records/ItemRecords.h"

struct GemCosts {
    // What it costs to open a socket: gold, moonstones and sunstones. `socket` counts from 0. Each returns 0 if the
    // table has no row for the socket.
    static int Gold(const EquipmentItem& piece, int socket);
    static int MoonStonesToOpen(const EquipmentItem& piece, int socket);
    static int SunStonesToOpen(const EquipmentItem& piece, int socket);
    static int Fragments(int level);  // how many fragments an upgrade of a gem of this level takes; 0: a new gem
    static int Hammers(int level);    // how many hammers it takes to remove a gem of this level
    static constexpr int hammer = 866;
    static int MaxGemLevel(const EquipmentItem& piece);
    static constexpr int craftedGemLevel = 5;          // the level of a gemstone that was made from fragments and sand
    static float BonusPerLevel(std::string_view gem);  // what a level adds to its bonus: 0.01 is 1 %
    static std::string Bonus(int bonus);               // the name of a gem's bonus, in the player's language

    // the material's id among all items; 0 if there is none of that name
    static int MaterialIdOf(std::string_view material);
    static std::string FragmentNameOf(std::string_view gem) {
        return std::string(gem.substr(0, gem.find(' '))) + " Fragment";
    }
};
