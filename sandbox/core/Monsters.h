// How strong monsters are, and how games are told of them. Levels and sizes of every way to fight stand in
// monsters.cpp.
#pragma once
#include <string>
#include <vector>

#include "sandbox/Json.h"

namespace sandbox {

struct Monster {
    std::string name;
    double level = 1;  // players see it without its fraction
    double size = 1;   // how many ordinary ones its life is worth
    bool isBoss = false;
    double difficultyFactor = 1;  // lets beginners in, and later meets what else makes strong
    int part = 0;                 // of a clear's experience
    double armor = 1;             // times what is usual
    double harm = 1;              // the same of what a blow takes beyond usual armour
};
using Monsters = std::vector<Monster>;
using Waves = std::vector<std::vector<int>>;  // how many of each kind

// As stages read them. `oneEach`: each wave's places are told once a kind.
void AnswerStageMonsters(Json& answer, const Monsters& monsters, Waves waves, bool onePlacePerKind);
Json SingleMonsterToJson(const Monster& monster);  // as dungeons with one monster read it

Monster TowerMonster(int floor);

std::string CommonMonsterName(int number);  // names; they go round
std::string BossMonster(int number);

}  // namespace sandbox
