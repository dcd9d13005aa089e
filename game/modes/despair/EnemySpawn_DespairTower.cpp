// The monsters of the tower of despair and the territory. A monster's name may end in the number of its floor; the name
// of its .ui template then lacks that number.
#include "engine/data/Format.h"
#include "engine/template/Templates.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/core/records/MonsterKind.h"

class EnemySpawn_DespairTower : public EnemySpawn_Base {
public:
    void SpawnMonster(int nWaveCnt) override { SpawnWave(nWaveCnt); }
    std::string Pattern(const std::string& monsterName) const override;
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

std::string EnemySpawn_DespairTower::Pattern(const std::string& monsterName) const {
    std::string name = monsterName.substr(0, monsterName.find_last_not_of("0123456789") + 1);
    const bool hasNumber = name.ends_with('_');  // as in "Skeleton_12"
    if (Templates::Find(monsterName) || !hasNumber) return monsterName;
    name.pop_back();
    if (name.find("Fighter") != name.npos) std::erase(name, '_');  // the templates of fighters are named without "_"
    return name;
}
