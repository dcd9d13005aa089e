// Checks for each mode how its monsters react to blows. A new mode needs a row of its own, so that somebody decides
// about it: what a mode does not set is as in an ordinary stage.
#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/world/Shape.h"
#include "game/Start.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"

using namespace GameInformation;

namespace {

struct Row {
    const char* way;  // the mode's `ForestType`, or its scene
    const char* boss = "Tren";
    bool thrown = true, bossThrown = true;  // whether a blow of the sword throws its monsters, and its boss
    bool falls = true;                      // a blow can poison its monsters
    bool flees = true;                      // now and then its monsters run away after they have struck
    bool waits = false;                     // its monsters stand still until the countdown is over
};
constexpr Row rows[] = {{"FOREST"},
                        {"CHAOSGATE"},
                        {"DAILYDUNGEON"},
                        {"EQUIPMENT"},
                        {.way = "DESPAIRTOWER", .thrown = false, .bossThrown = false},
                        {.way = "OCCUPATION", .thrown = false, .bossThrown = false},
                        {"TEMPLE", "Tren", false, false, false, false, true},
                        {.way = "BOSSRAID", .boss = "Golem", .bossThrown = false},
                        {.way = "BATTLETOWER", .boss = "Demon_Kid", .bossThrown = false},
                        {.way = "ForestBoss", .boss = "Spirit ReaverBoss", .thrown = false, .bossThrown = false},
                        {"ArenaField"},  // in play no monsters come here, nor in the next row's scene
                        {"Varov Avaz2"}};

// A stage that does nothing but hold the mode's core, which is an object with the mode's rules.
struct CoreHolder : ForestGenerator {
    void OnCreated() override { forestGenerator = this; }
    void OnFirstFrame() override {}
    void OnFrame() override {}
    void OnDestroyed() override { forestGenerator = {}; }
};
FIELDS(CoreHolder, ForestGenerator)

Ref<Node> dummy;

struct WaysToFight : testing::Test {
    void (*players)(std::vector<Combatant>&) = BattleField::addCombatants[Combatant::Character];
    Ref<Node> player;
    Ref<Shape> sword;

    void SetUp() override {
        GameStart::Prepare();
        CurMap = "Battle";
        Tutorial_ID = completedTutorialId;
        CurHp = MaxHp = 1e6;
        AttackMin = AttackMax = 1;
        CriticalRate = 1;
        PoisonDuration = 5;
        // an earlier test may have changed these
        poisonBonus = 1;
        freezeBonus = 0;
        dummy = Node::Create("Dummy");
        dummy->SetPosition({20, -2.7f});
        BattleField::addCombatants[Combatant::Character] = [](std::vector<Combatant>& all) {
            if (dummy) all.push_back({Combatant::Character, dummy, dummy, dummy->Position(), 1000, 0, true});
        };
        SceneName = "Forest";
        player = Here::Make("PlayerMaleForest");
        player->SetPosition({0, -2.7f});
        auto fighter = player->Child(0)->Get<PlayerController>();
        fighter->SetEnabled(false);
        fighter->playerAttackCombo = PhotonControl::PlayerAttackCombo::FirstAttack;
        sword = fighter->NormalAttackObj->Get<Shape>();
    }
    void TearDown() override {
        BattleField::addCombatants[Combatant::Character] = players;
        Chance::Next({});
        Loop::Reset();
        Templates::Clear();
        SceneName.clear();
        CurMap.clear();
        forestType = ForestType::NONE;
        CurHp = MaxHp = AttackMin = AttackMax = 0;
        CriticalRate = poisonBonus = 0;
        monsterNeedTokill = 0;
    }
    static EnemyControlEvent& Make(const char* name, float x) {
        Ref<Node> root = Here::Make(name, {1, 1e6, 5., 10., 0., 0, 0, .05f, .5f, .9f, 0, 0, 0}, true);
        root->SetPosition({x, -2.7f});
        Loop::Step();
        return *root->Child(0)->Get<EnemyControlEvent>();
    }
    static void Away(EnemyControlEvent& monster) {
        Here::Remove(monster.Root());
        Loop::Step();
    }
    static bool Flees(EnemyControlEvent& monster) {  // whether it runs away after its blow, if the random draw says so
        using State = EnemyControlEvent::EnemyBehaviourEvent;
        auto strikes = [&] { return monster.enemy->AnimationName().starts_with("Attack"); };
        monster.monsterHasSkill = false;
        if (!Loop::RunUntil(strikes, 30)) ADD_FAILURE() << "it never strikes";
        while (monster.enemyBehaviourEvent == State::Attack) {
            Chance::Next({25, 1});
            Loop::Step();
        }
        Chance::Next({});
        return monster.enemyBehaviourEvent == State::Flee;
    }
};

TEST_F(WaysToFight, EachSaysWhatItsMonstersSuffer) {
    int met = 0;
    auto stage = Node::Create("Stage")->Add<CoreHolder>();
    for (auto& mode : Mode::All()) {
        if (!mode.core) continue;
        std::string way = *mode.scene ? mode.scene : std::string(EnumName(mode.type));
        SCOPED_TRACE(way);
        auto row = std::find_if(std::begin(rows), std::end(rows), [&](auto& one) { return one.way == way; });
        if (row == std::end(rows)) {
            ADD_FAILURE() << "has no row here";
            continue;
        }
        met++;
        forestType = mode.type;
        SceneName = *mode.scene ? mode.scene : "Forest";
        stage->m_pCore = mode.core(*stage);  // a new core, whose countdown has just begun

        EnemyControlEvent& monster = Make("Genie", 4);
        Loop::Run(60);
        EXPECT_EQ(monster.Root()->Position().x == 4, row->waits);
        stage->m_pCore.reset();  // without a core nobody waits for a countdown
        EXPECT_EQ(Flees(monster), row->flees);
        Away(monster);

        for (auto [name, thrown, falls] :
             {std::tuple("Genie", row->thrown, row->falls), {row->boss, row->bossThrown, false}}) {
            EnemyControlEvent& struck = Make(name, 4);
            Hits::PlayerHitsMonster(struck, *sword);
            EXPECT_EQ(struck.IsThrown(), thrown) << name;
            EXPECT_EQ(struck.isPoisonFragment, falls) << name;
            Away(struck);
        }
    }
    EXPECT_EQ(met, int(std::size(rows)));
}

}  // namespace
