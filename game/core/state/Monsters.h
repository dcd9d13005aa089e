// The monsters of the stage.
#pragma once
#include <array>

#include "game/core/records/MonsterKind.h"

namespace GameInformation {

inline List<MonsterKind> monsterKinds;       // the kinds of monsters in the stage that is loaded or played
inline List<List<int>> monsterCountsByWave;  // how many of each kind come, by wave

// For each skill of a temple's boss: the share of a player's health that it takes, and the seconds that it stuns him.
inline std::array<float, 3> BossSkillDamagePerPlayerHp, BossStunSkillDuration;

int CountMonstersFromWave(int wave);  // monsters of this wave and all later ones
void InitMonsterInfoList();           // forgets the stage's monsters

}  // namespace GameInformation
