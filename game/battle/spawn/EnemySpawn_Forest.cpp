// An ordinary stage: each wave comes at once.
#include "game/battle/spawn/EnemySpawn.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Scenes.h"

using namespace GameInformation;

class EnemySpawn_Forest : public EnemySpawn_Base {
    void SpawnMonster(int nWaveCnt) override {
        SpawnRow(nWaveCnt);
        for (int wave = nWaveCnt; wave < MonsterOfficialSpawnCount.Count(); wave++)
            for (int count : MonsterOfficialSpawnCount[wave])
                if (count > 0) return;
        if (nWaveCnt > 0) monsterNeedTokill = 0;  // who led before went without counting its last kill
    }
};
FIELDS(EnemySpawn_Forest, EnemySpawn_Base)
