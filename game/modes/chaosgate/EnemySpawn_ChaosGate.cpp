// The monsters of the chaos gate: they come one at a time, and are faster in each round. Some are elite; their colour
// shows what is stronger in them.
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Stats.h"
#include "game/modes/chaosgate/ChaosGateData.h"

using namespace GameInformation;

// Sorts the monster kinds into groups that come one after the other. A group ends with the first kind that brings the
// number of monsters in its wave to five; the other kinds of that wave are left out.
static List<List<int>> Groups() {
    constexpr int enough = 5;
    List<List<int>> groups;
    List<int> open;
    for (auto& wave : monsterCountsByWave) {
        int sum = 0;
        for (int kind = 0; kind < wave.Count() && sum < enough; kind++) {
            if (wave[kind] <= 0) continue;
            open.Add(kind);
            sum += wave[kind];
            if (sum >= enough) {
                groups.Add(open);
                open.clear();
            }
        }
    }
    return groups;
}

class EnemySpawn_ChaosGate : public EnemySpawn_Base {
public:
    void SpawnMonster(int) override;
    Ref<Node> InstantiateMonster(const MonsterKind& kind, int posToPlayer) override;

private:
    bool IsLuLuSpawn();
    List<List<int>> groups = Groups();  // of indices into `monsterKinds`
    int m_nIDIdx = 0, m_nNumIdx = 0;    // the current group, and the next kind in it
    float m_fLuluSpawn = .1f;
};
FIELDS(EnemySpawn_ChaosGate, EnemySpawn_Base)

void EnemySpawn_ChaosGate::SpawnMonster(int) {
    if (m_nIDIdx >= groups.Count()) {
        m_nIDIdx = 0;
        ChaosGateData::Instance().m_nCycleLevel++;
    }
    if (groups.empty()) return;
    const List<int>& group = groups[m_nIDIdx];
    if (m_nNumIdx >= group.Count()) {
        m_nIDIdx++;
        m_nNumIdx = 0;
        return;
    }
    const MonsterKind& kind = monsterKinds[group[m_nNumIdx]];
    m_nNumIdx++;
    InstantiateMonster(kind, 0);
}

// --- Elite monsters

// Factors for the figure's own colour. They are not lower, so that one still recognises the monster.
constexpr float tinted = .6f, dark = .4f;

static void Strengthen(EnemyControlEvent& monster, int kind, int band) {
    EnemyInfo& info = *monster.m_pEnemyInfo;
    float step = float((band - 80) % 3 + 1), cycle = float(ChaosGateData::Instance().m_nCycleLevel);
    float by = Chance::Part(3 * step + 2, 3 * cycle * step + 5);
    switch (kind % 3) {
        case 0:
            info.origEnemyHp *= by;
            info.tempEnemyHp *= by;
            monster.enemy->color = {tinted, 1, tinted, 1};
            return;
        // A blow takes a third of full health at most, otherwise the first one could kill.
        case 1:
            by = std::min(std::trunc(by), float((Defense + MaxHp / 3) / info.tempMaxEnemyAttack));
            by = std::max(by, 1.f);
            info.InitBaseEnemyAttack *= by;
            info.InitMaxEnemyAttack *= by;
            info.tempBaseEnemyAttack *= by;
            info.tempMaxEnemyAttack *= by;
            monster.enemy->color = {1, tinted, tinted, 1};
            return;
        case 2:
            info.tempEnemyDEF *= std::trunc(5 * step * by);
            monster.enemy->color = {1, tinted, 1, 1};
    }
}

// Makes about every fifth monster elite, by a random number from 0 to 100. Above 99 only the colour changes; between 83
// and 84 nothing does.
static void InitEliteMonster(EnemyControlEvent& monster) {
    struct Band {
        float above;
        int first;
        float size;
    };
    constexpr Band bands[] = {{96, 96, 3}, {93, 93, 2}, {90, 90, 0}, {87, 87, 0}, {83, 84, 0}, {80, 80, 0}};
    float roll = Chance::Part(0, 100);
    if (roll > 99) return void(monster.enemy->color = {dark, dark, dark, 1});
    for (auto& band : bands)
        if (roll > band.above) {
            if (int(roll) >= band.first) Strengthen(monster, int(roll) - band.first, band.first);
            if (band.size > 0) monster.Root()->SetLocalScale({band.size, band.size, band.size});
            return;
        }
}

bool EnemySpawn_ChaosGate::IsLuLuSpawn() {
    auto& run = ChaosGateData::Instance();
    if (!run.m_bLuluSpawn) return false;
    bool hasCome = run.m_nRewardGoldLulu || run.m_nRewardLulu;
    if (Chance::Part(0, 100) <= m_fLuluSpawn * 100 && !hasCome) {
        run.m_nRewardGoldLulu = run.m_nLuluSpawnCount = 1;
        return true;
    }
    int steps = run.m_nReachWave / 20;
    m_fLuluSpawn = steps <= 3 ? .1f + .2f * float(steps) : 1;
    return false;
}

Ref<Node> EnemySpawn_ChaosGate::InstantiateMonster(const MonsterKind& kind, int posToPlayer) {
    // LuLu is in no table: she is as strong as the monster that she replaces, with twice its health.
    if (IsLuLuSpawn()) {
        MonsterKind lulu = kind;
        lulu.health *= 2;
        ChaosGateData::Instance().pointsPerLulu = lulu.points;
        return Make("LULU Gold_Test", lulu.Data(), posToPlayer);
    }
    Ref<Node> root = EnemySpawn_Base::InstantiateMonster(kind, posToPlayer);
    if (!root) return root;
    auto monster = root->Child(0)->Get<EnemyControlEvent>();
    InitEliteMonster(*monster);
    float faster = 1 + .3f * float(ChaosGateData::Instance().m_nCycleLevel);
    monster->enemyMoveSpeed *= faster;
    monster->enemyMoveSpeedTimescale *= faster;
    return root;
}
