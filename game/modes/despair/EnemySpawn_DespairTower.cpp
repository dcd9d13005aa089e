// The monsters of the tower of despair and the territory.
#include "game/battle/spawn/EnemySpawn.h"
#include "game/core/records/MonsterKind.h"

class EnemySpawn_DespairTower : public EnemySpawn_Base {
public:
    void SpawnMonster(int nWaveCnt) override { SpawnWave(nWaveCnt); }
};
class EnemySpawn_Occupation : public EnemySpawn_DespairTower {
    Ref<Node> InstantiateMonster(const MonsterKind& kind, int posToPlayer) override {
        Ref<Node> monster = EnemySpawn_DespairTower::InstantiateMonster(kind, posToPlayer);
        const bool isCopyOfPlayer = kind.name.find("Occ") != kind.name.npos;  // "OccupationPlayer"
        if (monster && dressAsTerritoryHolder && isCopyOfPlayer) dressAsTerritoryHolder(monster->Child(0));
        return monster;
    }
};
FIELDS(EnemySpawn_DespairTower, EnemySpawn_Base)
FIELDS(EnemySpawn_Occupation, EnemySpawn_DespairTower)
