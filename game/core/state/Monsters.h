// The monsters and waves of the stage.
#pragma once
#include <array>
#include <cstdint>

#include "engine/draw/Sprite.h"
#include "game/core/Game.h"

namespace GameInformation {

inline List<std::string> MonsterName;               // the kind's monster name (selects its art and behaviour)
inline List<int> Monster_Level;                     // level
inline List<double> Monster_AttackMin;              // lowest attack
inline List<double> Monster_AttackMax;              // highest attack
inline List<double> Monster_HP;                     // hit points
inline List<double> Monster_DEF;                    // defence
inline List<int> Monster_CritRate;                  // critical hit rate
inline List<int> Monster_CritDamage;                // critical damage
inline List<float> Monster_MovementSpeed;           // movement speed
inline List<float> Monster_MovementSpeedTimescale;  // animation speed factor while moving
inline List<float> Monster_AttackSpeedTimescale;    // animation speed factor while attacking
inline List<float> Monster_StartDelay;              // delay before the first action
inline List<float> Monster_MoveDelay;               // delay between moves
inline List<float> Monster_Attack1Coe, Monster_Attack2Coe, Monster_Attack3Coe,
    Monster_Attack4Coe;                // damage factor of attacks 1 to 4
inline List<float> Monster_Skill1Coe;  // damage factor of the skill
inline List<float> Monster_Attack1Freq, Monster_Attack2Freq, Monster_Attack3Freq,
    Monster_Attack4Freq;                // frequency weight of attacks 1 to 4
inline List<float> Monster_Skill1Freq;  // frequency weight of the skill

inline List<std::string> MonsterNameSpawn;  // monster name by kind, as used by the spawners (index = kind)
inline List<int> MonsterOfficialLastWave;   // per kind, 1 when the kind belongs to the last (boss) wave, else 0
inline int TotalWave = 0;                   // the number of waves of the stage
inline int MonsterTotal = 0;                // the number of monsters summed over the wave table (0 before the sum)
inline List<int> MonsterEventPoints;        // event points per kind
inline List<int> MonsterExperienceBonus;    // bonus experience per kind
inline std::array<float, 3> BossSkillDamagePerPlayerHp;  // per boss skill, the damage as a share of the player's hit
                                                         // points (cooperative dungeon bosses)
inline std::array<float, 3> BossStunSkillDuration;       // per boss skill, the stun duration

inline List<List<int>> MonsterOfficialSpawnCount;             // by wave and kind
inline List<List<std::string>> MonsterOfficialSpawnPosition;  // "6,8,.."

void Awake();                // once, before any monster is read
void InitMonsterInfoList();  // empties them for the next stage

}  // namespace GameInformation
