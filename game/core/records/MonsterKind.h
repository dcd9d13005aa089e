// A kind of monsters with its stats, as the server's answers and other players' games send it.
#pragma once
#include "engine/core/Value.h"
#include "game/core/Game.h"

struct MonsterKind {
    std::string name;  // selects its figure and behaviour
    int level = 0;
    double health = 0, attackMin = 0, attackMax = 0, defence = 0;
    int criticalRate = 0, criticalDamage = 0;
    // Walking speed; speeds of the walking and attack animations.
    float speed = 0, walkTimescale = 0, attackTimescale = 0;
    int isInLastWave = 0;  // 1 for a boss; no code uses it
    int points = 0, experience = 0;
    List<List<int>> places;  // by wave: each monster's distance in front of the player

    static constexpr std::size_t numbers = 13;  // how many values Data returns
    std::vector<Value> Data() const;
    static MonsterKind Of(const std::vector<Value>& data);

    // Reads {"Monster_Name": ["Ant", "Bee"], "Monster_HP": [90, 20]...}. Waves reads how many of each kind come:
    // "2,1+0,3" means two ants and a bee, then three bees.
    static List<MonsterKind> ReadStageMonsters(const JSONNode& answer);
    static List<List<int>> Waves(const JSONNode& countsByWave);
    static MonsterKind Alone(const JSONNode& monster);  // {"Monster_Name": "Titan", "HP": 1e6...}
};
