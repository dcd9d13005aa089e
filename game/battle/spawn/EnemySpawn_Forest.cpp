// An ordinary stage: each wave comes at once.
#include "game/battle/spawn/EnemySpawn.h"

class EnemySpawn_Forest : public EnemySpawn_Base {
    void SpawnMonster(int nWaveCnt) override { SpawnRow(nWaveCnt); }
};
FIELDS(EnemySpawn_Forest, EnemySpawn_Base)
