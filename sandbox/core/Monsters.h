// How strong monsters are, and how answers tell games about them. The monsters of stages and most dungeons are in
// monsters.cpp.
#pragma once
#include <string>

#include "sandbox/Json.h"

namespace sandbox {

struct Monster {
    std::string name;
    double level = 1;  // players see it without its fraction
    double size = 1;   // its health, as a multiple of an ordinary monster's health at its level
    bool isBoss = false;
    double difficultyFactor = 1;  // multiplies its health and damage: below 1 for beginners, above 1 on later maps
    int part = 0;                 // how much of the stage's experience one such monster gives
    double armor = 1;             // its defence, compared with the usual one
    double harm = 1;              // its damage to a player with usual armour, compared with the usual one
};

Json SingleMonsterToJson(const Monster& monster);  // as the game reads it for dungeons with one monster

Monster TowerMonster(int floor);

// Returns the name of the monster with this number. Numbers beyond the last name begin again with the first.
std::string CommonMonsterName(int number);
// The same for bosses.
std::string BossMonster(int number);

}  // namespace sandbox
