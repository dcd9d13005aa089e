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
    constexpr int monstersPerGroup = 5;
    List<List<int>> groups;
    List<int> group;  // also takes the kinds of earlier waves that had too few monsters for a group of their own
    for (auto& wave : monsterCountsByWave) {
        int monsters = 0;
        for (int kind = 0; kind < wave.Count() && monsters < monstersPerGroup; kind++)
            if (wave[kind] > 0) {
                group.Add(kind);
                monsters += wave[kind];
            }
        if (monsters < monstersPerGroup) continue;
        groups.Add(group);
        group.clear();
    }
    return groups;
}

class EnemySpawn_ChaosGate : public EnemySpawn_Base {
public:
    void SpawnMonster(int) override;
    Ref<Node> InstantiateMonster(const MonsterKind& kind, int posToPlayer) override;

private:
    bool IsLuLuSpawn() const;
    void UpdateLuluChance();
    List<List<int>> groups = Groups();  // of indices into `monsterKinds`
    int m_nIDIdx = 0, m_nNumIdx = 0;    // the current group, and the next kind in it
    float m_fLuluSpawn = .1f;           // the chance that LuLu comes in place of the next monster
};
FIELDS(EnemySpawn_ChaosGate, EnemySpawn_Base)

void EnemySpawn_ChaosGate::SpawnMonster(int) {
    int &groupIndex = m_nIDIdx, &nextInGroup = m_nNumIdx;
    const bool isRoundOver = groupIndex >= groups.Count();
    if (isRoundOver) {
        groupIndex = 0;
        ChaosGateData::Instance().m_nCycleLevel++;
    }
    if (groups.empty()) return;
    const List<int>& group = groups[groupIndex];
    const bool isGroupOver = nextInGroup >= group.Count();
    if (isGroupOver) {  // this time nobody comes: a short pause before the next group
        groupIndex++;
        nextInGroup = 0;
        return;
    }
    constexpr int firstPlace = 0;
    const MonsterKind& kind = monsterKinds[group[nextInGroup]];
    nextInGroup++;
    InstantiateMonster(kind, firstPlace);
}

// --- Elite monsters

// Factors for the figure's own colour. They are not lower, so that one still recognises the monster.
constexpr float tinted = .6f, dark = .4f;

enum class Strong { Health, Attack, Armour };  // what is stronger in an elite monster: it is green, red or purple

// A blow takes a third of the player's full health at most, otherwise the first one could kill.
static void RaiseAttack(EnemyInfo& info, float factor) {
    const float bearable = float((Defense + MaxHp / 3) / info.tempMaxEnemyAttack);
    const float attackFactor = std::max(std::min(std::trunc(factor), bearable), 1.f);
    info.InitBaseEnemyAttack *= attackFactor;
    info.InitMaxEnemyAttack *= attackFactor;
    info.tempBaseEnemyAttack *= attackFactor;
    info.tempMaxEnemyAttack *= attackFactor;
}

static float RandomStrengthFactor(float grade) {  // later rounds bring stronger monsters
    const float round = float(ChaosGateData::Instance().m_nCycleLevel);
    const float lowestFactor = 3 * grade + 2, highestFactor = 3 * round * grade + 5;
    return Chance::RandomFloat(lowestFactor, highestFactor);
}

// `grade`: 1 or 2.
static void Strengthen(EnemyControlEvent& monster, Strong what, float grade) {
    EnemyInfo& info = *monster.m_pEnemyInfo;
    const float factor = RandomStrengthFactor(grade), armourFactor = std::trunc(5 * grade * factor);
    switch (what) {
        case Strong::Health:
            info.origEnemyHp *= factor;
            info.tempEnemyHp *= factor;
            monster.enemy->color = {tinted, 1, tinted, 1};
            return;
        case Strong::Attack:
            RaiseAttack(info, factor);
            monster.enemy->color = {1, tinted, tinted, 1};
            return;
        case Strong::Armour:
            info.tempEnemyDEF *= armourFactor;
            monster.enemy->color = {1, tinted, 1, 1};
    }
}

namespace {
struct EliteBand {  // of random numbers; it ends where the one before it begins
    float above;    // its numbers are higher than this
    int first;      // from this on to the next whole number, the health is stronger; then the attack, then the armour
    float grade;
    float size;  // 0: as usual
};
}  // namespace
constexpr EliteBand eliteBands[] = {{96, 96, 2, 3}, {93, 93, 2, 2}, {90, 90, 2, 0},
                                    {87, 87, 2, 0}, {83, 84, 2, 0}, {80, 80, 1, 0}};

// Makes about every fifth monster elite, by a random number from 0 to 100. Above 99 only the colour changes; between 83
// and 84 nothing does.
static void InitEliteMonster(EnemyControlEvent& monster) {
    float drawn = Chance::RandomFloat(0, 100);
    if (drawn > 99) {
        monster.enemy->color = {dark, dark, dark, 1};
        return;
    }
    auto band =
        std::ranges::find_if(eliteBands, [drawn](const EliteBand& candidate) { return drawn > candidate.above; });
    if (band == std::end(eliteBands)) return;
    const int number = int(drawn) - band->first;
    constexpr int kinds = 3;  // health, attack and armour
    if (number >= 0) Strengthen(monster, Strong(number % kinds), band->grade);
    if (band->size > 0) monster.Root()->SetLocalScale({band->size, band->size, band->size});
}

bool EnemySpawn_ChaosGate::IsLuLuSpawn() const {
    auto& run = ChaosGateData::Instance();
    if (!run.m_bLuluSpawn) return false;
    bool isDrawn = Chance::RandomFloat(0, 100) <= m_fLuluSpawn * 100;
    bool hasCome = run.m_nRewardGoldLulu || run.m_nRewardLulu;
    return isDrawn && !hasCome;
}

void EnemySpawn_ChaosGate::UpdateLuluChance() {
    int steps = ChaosGateData::Instance().m_nReachWave / 20;
    m_fLuluSpawn = steps <= 3 ? .1f + .2f * float(steps) : 1;
}

Ref<Node> EnemySpawn_ChaosGate::InstantiateMonster(const MonsterKind& kind, int posToPlayer) {
    // LuLu is in no table: she is as strong as the monster that she replaces, with twice its health.
    if (IsLuLuSpawn()) {
        MonsterKind lulu = kind;
        lulu.health *= 2;
        auto& run = ChaosGateData::Instance();
        run.m_nRewardGoldLulu = run.m_nLuluSpawnCount = 1;  // she comes only once in a run
        run.pointsPerLulu = lulu.points;
        return Make("LULU Gold_Test", lulu.Data(), posToPlayer);
    }
    UpdateLuluChance();
    Ref<Node> root = EnemySpawn_Base::InstantiateMonster(kind, posToPlayer);
    if (!root) return root;
    auto monster = root->Child(0)->Get<EnemyControlEvent>();
    InitEliteMonster(*monster);
    float faster = 1 + .3f * float(ChaosGateData::Instance().m_nCycleLevel);
    monster->enemyMoveSpeed *= faster;
    monster->enemyMoveSpeedTimescale *= faster;
    return root;
}
