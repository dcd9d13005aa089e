// Waves, deaths, and how a stage notices that it is won.
#include "game/battle/stage/ForestGenerator.h"

void ForestGenerator::MonsterSpawnWave() {}
Task ForestGenerator::MonsterSpawnIndicator() { co_return; }
void ForestGenerator::MonsterDying(float timeAnim, Ref<Node> monster) {}
void ForestGenerator::SlowMotionWhenDying() {}
void ForestGenerator::AddEventPoint(int nPoint) {}
Task ForestGenerator::Cor_LastMonster() { co_return; }
void ForestGenerator::IsClearForest() {}
