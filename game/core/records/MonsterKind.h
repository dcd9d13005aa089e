// What is known of a kind of monsters: as the server tells it, and as it travels between games.
#pragma once
#include "engine/core/Value.h"
#include "game/core/Game.h"

struct MonsterKind {
    std::string name;  // selects its figure and behaviour
    int level = 0;
    double health = 0, attackMin = 0, attackMax = 0, defence = 0;
    int criticalRate = 0, criticalDamage = 0;
    float speed = 0, walkTimescale = 0, attackTimescale = 0;  // of its way, and of its motions
    int inLastWave = 0;                                       // it comes with the last wave
    int points = 0, experience = 0;
    List<List<int>> places;  // by wave: how far before the player each of them stands

    static constexpr std::size_t numbers = 13;  // travel; others may follow them
    std::vector<Value> Data() const;
    static MonsterKind Of(const std::vector<Value>& data);

    // {"Monster_Name": ["Ant", "Bee"], "Monster_HP": [90, 20]...}, and how many of each come: "2,1+0,3" in two waves.
    static List<MonsterKind> ReadStageMonsters(const JSONNode& answer);
    static List<List<int>> Waves(const JSONNode& countsByWave);
    static MonsterKind Alone(const JSONNode& monster);  // {"Monster_Name": "Titan", "HP": 1e6...}
};
