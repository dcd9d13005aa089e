// An ordinary stage: each wave comes at once.
#include <numeric>
#include <set>

#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Scenes.h"

using namespace GameInformation;

class EnemySpawn_Forest : public EnemySpawn_Base {
    void SpawnMonster(int nWaveCnt) override {
        // The room refuses a wave in whose moment another comes to lead: then nobody of it has been counted.
        // Who has fallen here counts as well: who led may have gone before he counted them.
        auto stage = GeneratorParent::forestGenerator;
        auto fallen = stage ? std::set<int>(stage->DieMonsterViewId.begin(), stage->DieMonsterViewId.end()).size() : 0;
        int left = std::min(monsterNeedTokill, From(0) - int(fallen));
        while (nWaveCnt > 0 && left > 0 && left >= From(nWaveCnt - 1)) nWaveCnt--;
        while (From(nWaveCnt) > 0 && From(nWaveCnt) == From(nWaveCnt + 1)) nWaveCnt++;  // nobody would come, or fall
        if (stage) stage->m_wavePositionCount = nWaveCnt;
        SpawnRow(nWaveCnt);
        if (nWaveCnt > 0 && From(nWaveCnt) == 0) monsterNeedTokill = 0;  // who led went without counting its last kill
    }

    static int From(int wave) {  // so many come with it and after it
        int all = 0;
        for (; wave < MonsterOfficialSpawnCount.Count(); wave++)
            all += std::accumulate(MonsterOfficialSpawnCount[wave].begin(), MonsterOfficialSpawnCount[wave].end(), 0);
        return all;
    }
};
FIELDS(EnemySpawn_Forest, EnemySpawn_Base)
