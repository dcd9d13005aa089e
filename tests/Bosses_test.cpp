// Every boss of the local world, fought on auto play: each must appear, hurt the character, fall and be counted.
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
    // In these tests, monsters cannot hit companions, so each boss has to hurt the character.
    void (*companions)(std::vector<Combatant>&) = std::exchange(BattleField::addCombatants[Combatant::Companion],
                                                                nullptr);
    void TearDown() override {
        BattleField::addCombatants[Combatant::Companion] = companions;
        Playing::TearDown();
    }
    // Sets the stage's monsters as the server would: one boss for each wave. They are like the stage's first monster,
    // but have 10,000 health.
    static void Prepare(const List<std::string>& names) {
        MonsterKind first = monsterKinds[0];
        first.health = 1e4;
        first.places.assign(names.size(), {10});
        monsterKinds.assign(names.size(), first);
        monsterCountsByWave.assign(names.size(), List<int>(names.size(), 0));
        for (int i = 0; i < names.Count(); i++) {
            monsterKinds[i].name = names[i];
            monsterCountsByWave[i][i] = 1;
        }
    }
    static void FightAll(int stageNumber);
};

TEST_F(Bosses, EachHurtsFallsAndCounts) {
    PlayAs("newcomer");
    FightAll(0);
}
TEST_F(Bosses, EachHurtsFallsAndCountsInLateStages) {  // some bosses shoot in another way in late stages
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
    constexpr int longest = 60;  // seconds without a kill, after which the test gives up
    CurHp = MaxHp = health;
    for (int left = monsterNeedTokill, since = 0; monsterNeedTokill > 0 && since < longest * 60; since++) {
        Loop::Step();
        if (monsterNeedTokill != left) {
            left = monsterNeedTokill;
            since = 0;
        }
        bool struck = CurHp < health, all = true;
        for (auto& root : stage->AllEnemyPool) all &= (hits[root->Child(0)->name] += struck) > 0;
        // The character's blows are weak until every boss on the field has hurt him, but at most for 40 seconds.
        AttackMin = AttackMax = all || since > longest * 40 ? deadly : feeble;
        CurHp = MaxHp = health;
        CurMp = MaxMp;
    }
    EXPECT_EQ(monsterNeedTokill, 0);
    for (auto& name : kinds) EXPECT_GT(hits[name], 0) << name << " hurts nobody";
}
