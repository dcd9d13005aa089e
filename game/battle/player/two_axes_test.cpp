// With two axes the stick also moves the character up and down, and auto play goes to its target's height before it
// strikes.
#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/ui/Input.h"
#include "game/Start.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"

using namespace GameInformation;

static Ref<Node> first, target, nearer;

TEST(TwoAxes, OneWalksOverTheFloorAndLinesUp) {
    GameStart::Prepare();
    forestType = ForestType::BATTLETOWER;
    Mode tower = Mode::Now();
    Mode changed = tower;
    changed.type = forestType;
    changed.walksOnTwoAxes = true;
    // the tower's own start is random, and this scene has solid ground below
    changed.start = [] { return Vec3{-12, 0, 0}; };
    Mode::Add(changed);
    SceneName = "Forest";
    CurMap = "Battle";
    CurHp = MaxHp = 1e6;
    PlayerMovementSpeed = .8f;
    PlayerMovementSpeedTimescale = 1;
    Tutorial_ID = completedTutorialId;
    monsterNeedTokill = 5;
    bossRaidEndTime = DateTime::Now().AddSeconds(3600);
    SetisAutoPlay(false);
    Scenes::Load("Forest");
    ASSERT_TRUE(Loop::RunUntil(
        [] { return GeneratorParent::forestGenerator && GeneratorParent::forestGenerator->entranceComplete; }, 20));
    auto player = PlayerController::playerController();
    Loop::Run(10);
    Vec3 from = player->parent->Position();
    Input::Press("Up", 30);
    Vec3 up = player->parent->Position();
    EXPECT_GT(up.y, from.y + 1);
    EXPECT_FLOAT_EQ(up.z, up.y) << "who stands higher stands farther away";
    EXPECT_NEAR(up.x, from.x, .01f);
    Input::Press("Left", 30);
    EXPECT_LT(player->parent->Position().x, up.x - 2);
    EXPECT_FALSE(player->player->flipX);

    auto monsters = BattleField::addCombatants[Combatant::Monster];
    changed.hasMonsterAreas = true;
    Mode::Add(changed);
    first = Node::Create("Lupin");
    first->SetPosition(player->parent->Position() + Vec3{-12, 3, 0});
    BattleField::addCombatants[Combatant::Monster] = [](std::vector<Combatant>& all) {
        double left = target ? 0 : 100;
        if (first) all.push_back({Combatant::Monster, first, first, first->Position(), left, 1, false});
        if (target) all.push_back({Combatant::Monster, target, target, target->Position(), 100, 1, false});
        if (nearer) all.push_back({Combatant::Monster, nearer, nearer, nearer->Position(), 100, 1, false});
    };
    SetisAutoPlay(true);
    EXPECT_TRUE(Loop::RunUntil([&] { return player->closestEnemyToPlayer == first; }, 1));
    target = Node::Create("Salvathor");  // in other modes this boss is struck from twice as far
    target->SetPosition(player->parent->Position() + Vec3{8, 3, 0});
    EXPECT_TRUE(Loop::RunUntil([&] { return player->closestEnemyToPlayer == target; }, 1))
        << "another has killed the first on the way";
    EXPECT_TRUE(Loop::RunUntil([&] { return player->player->AnimationName().starts_with("[Attack]"); }, 10));
    Vec3 at = player->parent->Position();
    EXPECT_LE(std::abs(at.x - target->Position().x), 3.6f);
    EXPECT_LE(std::abs(at.y - target->Position().y), .6f);
    bossRaidPVPType = pvpType::AllPlayer;  // left behind by a raid between players; it must not count here
    nearer = Node::Create("Lupin");
    nearer->SetPosition(at + Vec3{1, 0, 0});
    EXPECT_TRUE(Loop::RunUntil([&] { return player->closestEnemyToPlayer == nearer; }, 10))
        << "only among rivals one keeps to whom one has chosen";

    SetisAutoPlay(false);
    bossRaidPVPType = pvpType::Impossible;
    BattleField::addCombatants[Combatant::Monster] = monsters;
    tower.type = forestType;
    Mode::Add(tower);
    Loop::Reset();
    Templates::Clear();
    forestType = ForestType::NONE;
    SceneName.clear();
    CurMap.clear();
    CurHp = MaxHp = 0;
    monsterNeedTokill = 0;
}
