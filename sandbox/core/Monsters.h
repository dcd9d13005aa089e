// How strong monsters are, and how answers tell games about them. The monsters of stages and most dungeons are in
// monsters.cpp.
#pragma once
#include <string>
#include <vector>

#include "sandbox/Json.h"

namespace sandbox {

struct Monster {
    std::string name;
    double level = 1;  // players see it without its fraction
    double size = 1;   // its health, counted in ordinary monsters of its level
    bool isBoss = false;
    double difficultyFactor = 1;  // multiplies its health and damage: below 1 for beginners, above 1 on later maps
    int part = 0;                 // its part of the experience for the stage
    double armor = 1;             // its defence, compared with the usual one
    double harm = 1;              // its damage to a player with usual armour, compared with the usual one
};
using Monsters = std::vector<Monster>;
using Waves = std::vector<std::vector<int>>;  // how many of each kind

// Writes the monsters as the game reads them for a stage. `onePlacePerKind`: for each wave the answer has one place of
// a kind, not one of each monster.
void AnswerWithStageMonsters(Json& answer, const Monsters& monsters, Waves waves, bool onePlacePerKind);
Json SingleMonsterToJson(const Monster& monster);  // as dungeons with one monster read it

Monster TowerMonster(int floor);

std::string CommonMonsterName(int number);  // names; numbers beyond the last one begin again
std::string BossMonster(int number);

}  // namespace sandbox
