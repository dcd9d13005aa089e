// The spawner of an ordinary stage: all monsters of a wave come at once.
#include <set>

#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/spawn/FollowLayer.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Scenes.h"

using namespace GameInformation;

class EnemySpawn_Forest : public EnemySpawn_Base {
    Vec3 FirstPosition(int posToPlayer) const override {
        return FollowLayerManager::SpawnPosition(lastTile, posToPlayer);
    }
    void SpawnMonster(int nWaveCnt) override {
        // If the room's master changed while a wave was made, the room has refused its monsters. So the number of
        // monsters that are left tells which wave is due. Deaths that this game has seen count as well: the former
        // master may have left before he counted them.
        auto stage = GeneratorParent::forestGenerator;
        auto fallen = stage ? std::set<int>(stage->DieMonsterViewId.begin(), stage->DieMonsterViewId.end()).size() : 0;
        int left = std::min(monsterNeedTokill, CountMonstersFromWave(0) - int(fallen));
        while (nWaveCnt > 0 && left > 0 && left >= CountMonstersFromWave(nWaveCnt - 1)) nWaveCnt--;
        while (CountMonstersFromWave(nWaveCnt) > 0 &&
               CountMonstersFromWave(nWaveCnt) == CountMonstersFromWave(nWaveCnt + 1))
            nWaveCnt++;  // skips an empty wave, because the next one comes only after a death
        if (stage) stage->m_wavePositionCount = nWaveCnt;
        SpawnWave(nWaveCnt);
        if (nWaveCnt > 0 && CountMonstersFromWave(nWaveCnt) == 0)
            monsterNeedTokill = 0;  // the former master left before he counted the last kill
    }
};
FIELDS(EnemySpawn_Forest, EnemySpawn_Base)
