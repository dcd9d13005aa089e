// Every boss of the local world, one after the other, fought on auto play: each comes, hurts, falls and counts.
#include "game/battle/rules/BattleField.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/tables/Dungeons.h"
#include "game/flow/Ways.h"
#include "tests/Playing.h"

using namespace Hands;
using namespace GameInformation;

struct Bosses : Playing {
    void (*companions)(std::vector<Stander>&) = std::exchange(BattleField::gather[Stander::Companion], nullptr);
    void TearDown() override {
        BattleField::gather[Stander::Companion] = companions;  // nobody but the character is to be struck
        Playing::TearDown();
    }
    // As the stage would have been told: one a wave, all as strong as its first monster, but for their health.
    static void Prepare(const List<std::string>& kinds) {
        auto count = std::size_t(kinds.Count());
        auto same = [&](auto& list) { list = std::remove_reference_t<decltype(list)>(count, list[0]); };
        same(Monster_Level), same(Monster_HP), same(Monster_AttackMin), same(Monster_AttackMax), same(Monster_DEF);
        same(Monster_CritRate), same(Monster_CritDamage), same(Monster_MovementSpeed);
        same(Monster_MovementSpeedTimescale), same(Monster_AttackSpeedTimescale), same(MonsterOfficialLastWave);
        same(MonsterEventPoints), same(MonsterExperienceBonus);
        for (double& hp : Monster_HP) hp = 1e4;
        MonsterName = MonsterNameSpawn = kinds;
        MonsterOfficialSpawnCount.clear(), MonsterOfficialSpawnPosition.clear();
        for (int wave = 0; wave < kinds.Count(); wave++) {
            List<int> counts(count, 0);
            counts[wave] = 1;
            MonsterOfficialSpawnCount.Add(counts);
            MonsterOfficialSpawnPosition.Add(List<std::string>(count, "10"));
        }
    }
    static void FightAll(int stageNumber);
};

TEST_F(Bosses, EachHurtsFallsAndCounts) {
    PlayAs("newcomer");
    FightAll(0);
}
TEST_F(Bosses, EachHurtsFallsAndCountsInLateStages) {  // there they shoot another way
    PlayAs("newcomer");
    FightAll(404);
}

void Bosses::FightAll(int stageNumber) {
    StageAvailable = stageNumber;
    Ways::To("Forest", ForestType::FOREST);
    WaitForScene("Forest");
    WaitForWave();
    auto& stage = GeneratorParent::forestGenerator;
    List<std::string> kinds = MonsterNames::StageBossList;
    ASSERT_GE(kinds.Count(), 28);
    monsterNeedTokill = stage->AllEnemyPool.Count() + kinds.Count();
    Prepare(kinds);
    stage->m_wavePositionCount = 0;
    SetisAutoPlay(true);

    std::map<std::string, int> hits;
    constexpr double health = 10000, feeble = 1, deadly = 1e5;
    constexpr int longest = 60;  // seconds without a kill
    CurHp = MaxHp = health;
    for (int left = monsterNeedTokill, since = 0; monsterNeedTokill > 0 && since < longest * 60; since++) {
        Loop::Step();
        if (monsterNeedTokill != left) left = monsterNeedTokill, since = 0;
        bool struck = CurHp < health, all = true;
        for (auto& root : stage->AllEnemyPool) all &= (hits[root->Child(0)->name] += struck) > 0;
        AttackMin = AttackMax = all || since > longest * 40 ? deadly : feeble;  // it falls once it has hurt
        CurHp = MaxHp = health, CurMp = MaxMp;
    }
    EXPECT_EQ(monsterNeedTokill, 0);
    for (auto& name : kinds) EXPECT_GT(hits[name], 0) << name << " hurts nobody";
}
