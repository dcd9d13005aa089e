// The monsters of the stage.
#pragma once
#include <array>

#include "game/core/records/MonsterKind.h"

namespace GameInformation {

inline List<MonsterKind> monsterKinds;       // on the way to a fight: who is made ready for it
inline List<List<int>> monsterCountsByWave;  // how many of each kind come, by wave

// By the boss's skill, in the temple: a share of the struck one's health, and seconds.
inline std::array<float, 3> BossSkillDamagePerPlayerHp, BossStunSkillDuration;

int CountMonstersFromWave(int wave);  // so many come with it and after it
void InitMonsterInfoList();           // nobody is known

}  // namespace GameInformation
