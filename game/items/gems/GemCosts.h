// What sockets and gems cost, by the tables of the game's data.
#pragma once
#include "game/core/records/ItemRecords.h"

struct GemCosts {
    // To open a socket, from 0; 0 where the table has no row.
    static int Gold(const EquipmentItem& piece, int socket);
    static int MoonStones(const EquipmentItem& piece, int socket);
    static int SunStones(const EquipmentItem& piece, int socket);
    static int Fragments(int level);  // to raise a gem of that level; 0: to set one in
    static int Hammers(int level);    // to get it out again
    static constexpr int hammer = 866;
    static int MaxGemLevel(const EquipmentItem& piece);
    static constexpr int craftedGemLevel = 5;         // of a gemstone that was made before it is set in
    static float GainPerLevel(std::string_view gem);  // what a level adds, as a share
    static std::string Bonus(int bonus);              // what it is good for, in the player's language

    static int MaterialIdOf(std::string_view material);  // among all items; 0 if there is none of that name
    static std::string FragmentNameOf(std::string_view gem) {
        return std::string(gem.substr(0, gem.find(' '))) + " Fragment";
    }
};
