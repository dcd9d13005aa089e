// The temple: each wave waits in an area of its own, at places that the table names by number.
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/CooperativeDungeonSpawnPoint.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Monsters.h"

using namespace GameInformation;

class EnemySpawn_Temple : public EnemySpawn_Base {
public:
    void SpawnMonster(int nWaveCnt) override {
        spawnIndex = nWaveCnt;
        SpawnRow(nWaveCnt);
    }
    Ref<Node> InstantiateMonster(const std::string& monsterName, int posToPlayer) override;

protected:
    void Place(Ref<Node>, int) override {}  // its data say where it stands, in every game

private:
    int spawnIndex = 0;
};
FIELDS(EnemySpawn_Temple, EnemySpawn_Base)

Ref<Node> EnemySpawn_Temple::InstantiateMonster(const std::string& monsterName, int posToPlayer) {
    auto area = CooperativeDungeonSpawnPoint::At(spawnIndex);
    if (!Here::Leads() || !area) return {};
    std::vector<Value> data = Data(monsterName);
    data.insert(data.end(), {GeneratorParent::forestGenerator->spawnPoints.IndexOf(area), posToPlayer});
    for (auto* skills : {&BossSkillDamagePerPlayerHp, &BossStunSkillDuration})
        data.insert(data.end(), skills->begin(), skills->end());
    return Make(monsterName, data, posToPlayer);
}
