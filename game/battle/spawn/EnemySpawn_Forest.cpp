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
        int wave = SkipEmptyWaves(GoBackToRefusedWave(nWaveCnt));
        if (auto stage = GeneratorParent::forestGenerator) stage->m_wavePositionCount = wave;
        SpawnWave(wave);
        bool areAllDead = wave > 0 && CountMonstersFromWave(wave) == 0;
        if (areAllDead) monsterNeedTokill = 0;  // the former master left before he counted the last kill
    }

    // If the room's master changed while a wave was made, the room has refused its monsters. So the number of monsters
    // that are left tells which wave is due. Deaths that this game has seen count as well: the former master may have
    // left before he counted them.
    static int GoBackToRefusedWave(int wave) {
        auto stage = GeneratorParent::forestGenerator;
        auto fallen = stage ? std::set<int>(stage->DieMonsterViewId.begin(), stage->DieMonsterViewId.end()).size() : 0;
        int left = std::min(monsterNeedTokill, CountMonstersFromWave(0) - int(fallen));
        while (wave > 0 && left > 0 && left >= CountMonstersFromWave(wave - 1)) wave--;
        return wave;
    }

    // An empty wave would never end, because the next one comes only after a death.
    static int SkipEmptyWaves(int wave) {
        auto isEmpty = [](int one) { return CountMonstersFromWave(one) == CountMonstersFromWave(one + 1); };
        while (CountMonstersFromWave(wave) > 0 && isEmpty(wave)) wave++;
        return wave;
    }
};
FIELDS(EnemySpawn_Forest, EnemySpawn_Base)
