// Asks the server who waits in a stage; each way to fight has a script of its own. The answer comes as a record of
// texts, a slot for each thing that is known of the monsters.
#pragma once
#include "game/core/Game.h"

namespace MonsterRequests {

// Lists in a slot have an entry for each kind of monster, divided by a comma if nothing else is said.
enum SpawnSlot {
    Names,
    Levels,
    AttackMin,
    AttackMax,
    HitPoints,
    Defense,
    CritRate,
    CritDamage,
    Speed,
    StartDelay,
    MoveDelay,
    Waves,  // "2,1+0,3": two waves with so many of each kind
    MoveTimescale,
    AttackTimescale,
    Positions,        // "15,35/0+0/10,20": of each kind in each wave
    EventPoints,      // divided by +
    ExperienceBonus,  // divided by +
    Gold,
    Dia,
    LastWave,
    Attack1,
    Attack2,
    Attack3,
    Attack4,
    Skill1,
    Frequency1,
    Frequency2,
    Frequency3,
    Frequency4,
    SkillFrequency,
    SlotCount
};

// Gets the record. It is not called if the server refuses or nothing fits.
using Action = std::function<void(const std::vector<std::string>& record)>;

Task MonsterSpawn(int stage, Action action);
Task ChaosMonster(int stage, Action action);
Task DailyDungeonMonster(int day, int grade, int difficulty, Action action);
Task TempleMonster(Action action);
Task EquipmentDungeonMonster(Action action);
Task DespairTowerMonster(Action action);
Task OccupationMonster(int monsterId, Action action);

}  // namespace MonsterRequests
