// An ordinary stage: each wave comes at once.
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
        int left = std::min(monsterNeedTokill, CountMonstersFromWave(0) - int(fallen));
        while (nWaveCnt > 0 && left > 0 && left >= CountMonstersFromWave(nWaveCnt - 1)) nWaveCnt--;
        while (CountMonstersFromWave(nWaveCnt) > 0 &&
               CountMonstersFromWave(nWaveCnt) == CountMonstersFromWave(nWaveCnt + 1))
            nWaveCnt++;  // nobody would come, or fall
        if (stage) stage->m_wavePositionCount = nWaveCnt;
        SpawnWave(nWaveCnt);
        if (nWaveCnt > 0 && CountMonstersFromWave(nWaveCnt) == 0)
            monsterNeedTokill = 0;  // who led went without counting its last kill
    }
};
FIELDS(EnemySpawn_Forest, EnemySpawn_Base)
