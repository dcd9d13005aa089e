// The monsters of the temple: each wave stands in an area of its own. The table gives each monster's place there as a
// number.
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/CooperativeDungeonSpawnPoint.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/core/state/Monsters.h"

using namespace GameInformation;

class EnemySpawn_Temple : public EnemySpawn_Base {
public:
    void SpawnMonster(int nWaveCnt) override {
        spawnIndex = nWaveCnt;
        SpawnWave(nWaveCnt);
    }
    Ref<Node> InstantiateMonster(const MonsterKind& kind, int posToPlayer) override;

protected:
    void Place(Ref<Node>, int) override {}  // each player's game reads the monster's place from its data

private:
    int spawnIndex = 0;
};
FIELDS(EnemySpawn_Temple, EnemySpawn_Base)

Ref<Node> EnemySpawn_Temple::InstantiateMonster(const MonsterKind& kind, int posToPlayer) {
    auto area = CooperativeDungeonSpawnPoint::At(spawnIndex);
    if (!Here::IsRoomMaster() || !area) return {};
    std::array<EnemyInfo::SkillDamage, 3> skillDamages;
    for (std::size_t skill = 0; skill < skillDamages.size(); skill++)
        skillDamages[skill] = {BossSkillDamagePerPlayerHp[skill], BossStunSkillDuration[skill]};
    return Make(kind.name, EnemyInfo::AddAreaData(kind.Data(), *area, posToPlayer, skillDamages), posToPlayer);
}
