// Monsters on bare ground, against a dummy that stands still.
#include <gtest/gtest.h>

#include <set>

#include "engine/core/Loop.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"
#include "engine/world/Shape.h"
#include "game/Start.h"
#include "game/battle/bosses/EnemyControlEvent_StageBoss.h"
#include "game/battle/companions/PetRecord.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/effects/DamageTexts.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/shots/EnemyBullet.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Dungeons.h"

using namespace GameInformation;
using State = EnemyControlEvent::EnemyBehaviourEvent;

namespace {

Ref<Node> dummy;  // root of the target that monsters fight

struct MonstersTest : testing::Test {
    List<std::string> errors;
    LogWatcher before;
    void (*players)(std::vector<Combatant>&) = BattleField::addCombatants[Combatant::Character];
    // the skill counts that earlier tests have left; the end of the test puts them back
    std::map<std::string, int> skills = std::exchange(MonsterNames::bossSkillCounts, {});

    void SetUp() override {
        before = SetLogWatcher([this](bool isError, std::string_view line) {
            if (isError) errors.Add(std::string(line));
            return isError;
        });
        GameStart::Prepare();
        CurMap = "Battle";
        CurHp = MaxHp = 1000;
        AttackMin = AttackMax = 20;
        CriticalRate = 0;
        hitRate = 1;
        Tutorial_ID = completedTutorialId;
        FreezeDuration = 3;
        PoisonDuration = 5;
        StunDuration = 2;
        dummy = Node::Create("Dummy");
        dummy->SetPosition({20, -2.7f});
        BattleField::addCombatants[Combatant::Character] = [](std::vector<Combatant>& all) {
            if (dummy) all.push_back({Combatant::Character, dummy, dummy, dummy->Position(), 1000, 0, true});
        };
    }
    void TearDown() override {
        BattleField::addCombatants[Combatant::Character] = players;
        MonsterNames::bossSkillCounts = skills;
        Loop::Reset();
        Templates::Clear();
        CurMap.clear();
        CurHp = MaxHp = AttackMin = AttackMax = 0;
        hitRate = 0;
        SetLogWatcher(before);
        EXPECT_EQ(errors, List<std::string>());
    }

    static EnemyControlEvent& Make(const std::string& name, float x, double hp = 100) {
        Ref<Node> ground = Node::Create("Ground");
        ground->SetPosition({0, -2.7f});
        Ref<Node> root = Here::Make(name, {1, hp, 5., 10., 0., 0, 0, .05f, .5f, .9f, 0, 0, 0}, true);
        root->SetParent(ground);
        root->SetLocalPosition({x, 0});
        auto monster = root->Child(0)->Get<EnemyControlEvent>();
        monster->setDefaultAfterDying();
        return *monster;
    }
    static Ref<Node> StandingCompanion() {  // stands where the dummy is
        PetItem pet;
        pet.petName = "Pond Sprite";
        pet.petType = "Mage";
        pet.petMaxHP = 1e9;
        Ref<Node> companion = Here::Make("Pond SpriteForest", PetRecord::Of(pet, 0, {20, -2.7f}));
        companion->Get<Pet_ControlEvent>()->isFreeze = true;
        return companion;
    }
    static float X(EnemyControlEvent& monster) { return monster.Root()->Position().x; }
};

TEST_F(MonstersTest, EveryKindComesAndStrikesAgainAndAgain) {
    int kinds = 0;
    for (auto& name : Templates::Names("object")) {
        Ref<Node> pattern = Templates::Find(name);
        // the "AntSummon" monsters burst at the first touch
        if (pattern->Tag() != "EnemyParent" || name.starts_with("AntSummon")) continue;
        kinds++;
        EnemyControlEvent& monster = Make(name, 4);
        int strikes = 0;
        State last = monster.enemyBehaviourEvent;
        for (int i = 0; i < 60 * 60 && strikes < 3; i++) {
            Loop::Step();
            bool strikesNow =
                monster.enemyBehaviourEvent == State::Attack || monster.enemyBehaviourEvent == State::Skill;
            strikes += strikesNow && last != monster.enemyBehaviourEvent;
            last = monster.enemyBehaviourEvent;
        }
        EXPECT_EQ(strikes, 3) << name << " at " << X(monster);
        EXPECT_TRUE(monster.enemy->flipX == (X(monster) < 20)) << name;
        Here::Remove(monster.Root());
        Loop::Step();
    }
    EXPECT_GE(kinds, 44);
}

// A hit box of the player. It touches a monster, then moves away from it.
struct Sword {
    Ref<Node> box = Node::Create("Sword");
    Sword() {
        box->SetTag("sword");
        Ref<Node> figure = Node::Create("Figure", dummy);
        auto player = figure->Add<PlayerController>();
        player->playerAttackCombo = PhotonControl::PlayerAttackCombo::SecondAttack;
        player->SetEnabled(false);  // there is no character to move
        figure->Add<PlayerControlEvent>();
        box->Add<MultiPlayerInfo>()->player = figure;
        box->Add<Shape>()->SetEnabled(false);
    }
    void Meet(EnemyControlEvent& monster) {
        box->SetPosition(monster.node->Position() + Vec3{0, 1});
        box->Get<Shape>()->SetEnabled(true);
        Loop::Run(4);
        box->SetPosition({1000, 0});
        Loop::Run(4);
    }
};

TEST_F(MonstersTest, ABlowHurtsOnceAndTheDeadFeelNothing) {
    EnemyControlEvent& monster = Make("Genie", 19, 50);
    EnemyInfo& info = *monster.m_pEnemyInfo;
    Sword sword;
    Loop::Run(2);
    for (double left : {30, 10}) {
        sword.Meet(monster);
        EXPECT_EQ(info.tempEnemyHp, left);
        EXPECT_FALSE(info.wasDead);
    }
    sword.Meet(monster);
    EXPECT_TRUE(info.wasDead);
    EXPECT_EQ(monster.enemyBehaviourEvent, State::Dying);
    EXPECT_EQ(monster.enemy->AnimationName(), "Dying");
    monster.freeze();
    monster.EnemyHitAnim("Player", "sword", 0, "", 0, 0, "FourthdAttack");
    info.EnemyTakeDamage(20, 1, 0);
    EXPECT_EQ(info.tempEnemyHp, -1);
    EXPECT_EQ(monster.enemy->AnimationName(), "Dying");
    EXPECT_FALSE(monster.isFreezeFragment);
}

TEST_F(MonstersTest, DamageNumbersNeverCoverEachOther) {
    Loop::Run(120);  // numbers of the test before still hold their places
    EnemyControlEvent *still = &Make("Genie", 20), *thrown = &Make("Genie", 14);
    auto box = [](EnemyShowText& shown) {
        const Text& text = *shown.damageCounter;
        Vec3 at = text.node->Position();
        float unit = text.node->World().x.Length(), wide = text.PreferredWidth() * unit, high = text.size * .6f * unit;
        return Box{at.x - wide / 2, at.y - high / 2, at.x + wide / 2, at.y + high / 2};
    };
    std::size_t most = 0;
    for (int frame = 0; frame < 90; frame++) {
        thrown->Root()->SetLocalPosition({14 + .2f * float(frame), 0});
        if (frame % 18 == 0)
            for (auto* monster : {still, thrown}) monster->MonsterTextDelay(1234 + frame, "NormalColor");
        Loop::Step();
        std::vector<Box> all;
        for (auto& shown : Node::FindComponents<EnemyShowText>())
            if (shown->damageCounter->color.a > .5f) all.push_back(box(*shown));
        most = std::max(most, all.size());
        for (std::size_t i = 0; i < all.size(); i++)
            for (std::size_t j = 0; j < i; j++) ASSERT_FALSE(all[i].Overlaps(all[j])) << frame;
    }
    EXPECT_GE(most, 6u);
}

TEST_F(MonstersTest, FrostPoisonAndStunLastTheirTimeAlsoAfterADeath) {
    PoisonEffectDamage = .01f;
    for (int life = 0; life < 2; life++) {
        EnemyControlEvent& monster = Make("Genie", 10, 1000);
        for (auto [effect, on, seconds] : {std::tuple(0, &EnemyControlEvent::isFreezeFragment, 3.),
                                           {1, &EnemyControlEvent::isPoisonFragment, 5.},
                                           {2, &EnemyControlEvent::isStunFragment, 2.}}) {
            monster.ApplyStatusEffect(effect);
            Loop::Run(int(seconds * 60) - 6);
            EXPECT_TRUE(monster.*on) << effect;
            Loop::Run(12);
            EXPECT_FALSE(monster.*on) << effect;
        }
        EXPECT_NEAR(monster.m_pEnemyInfo->tempEnemyHp, 1000 - 6 * 10, .01);
        EXPECT_EQ(monster.enemy->timeScale, 1);
        monster.m_pEnemyInfo->EnemyTakeDamage(2000, 1, 0);
        Loop::Step();
    }
}

TEST_F(MonstersTest, EachSkillThrowsItAwayAndItLands) {
    for (const char* name : {"Bash", "Sword Impact", "Charge", "Sword Cannon", "Raging Force", "Blade Rain",
                             "Tornado Slash", "Unlimited Blades", "Fatal Slash", "Madness"})
        for (float from : {17.f, 23.f}) {
            EnemyControlEvent& monster = Make("Genie", from, 1e6);
            Loop::Run(2);
            float before = X(monster), highest = 0;
            monster.Struck({Strike::Skill, dummy, "skill_last_damage_1", 20, name});
            for (int i = 0; i < 90; i++) {
                Loop::Step();
                highest = std::max(highest, monster.node->Position().y + 2.7f);
            }
            EXPECT_GT(highest, 1) << name;
            EXPECT_GT((X(monster) - before) * (from < 20 ? -1 : 1), 1) << name << " from " << from;
            Loop::Run(120);
            EXPECT_NEAR(monster.node->Position().y, -2.7f, .01f) << name;
            EXPECT_FALSE(monster.isSkillBouncePlaying || monster.isSecondBounceIsPlaying) << name;
            Here::Remove(monster.Root());
        }
}

TEST_F(MonstersTest, WhereOneWalksUpAndDownTheyLandWhereTheyStood) {
    forestType = ForestType::TEMPLE;
    for (float height : {-1.f, 1.f}) {
        dummy->SetPosition({20, height - 2.7f});
        EnemyControlEvent& monster = Make("Genie", 10, 1e6);
        monster.Root()->SetLocalPosition({10, height});
        monster.enemyMoveSpeed = 0;
        Loop::Run(2);
        monster.Struck({Strike::Companion, dummy, "Alexia", 9});
        Loop::Run(90);
        EXPECT_FALSE(monster.IsThrown());
        EXPECT_NEAR(monster.Root()->LocalPosition().y, height, .01f);
        monster.EnemyHitAnim("Player", "sword", 9, "", 0, 0, "FirstAttack");
        EXPECT_EQ(monster.enemy->AnimationName(), "Hit1") << "it stands, and does not fly";
    }
    forestType = ForestType::NONE;
}

TEST_F(MonstersTest, NoCompanionDrawsThemOffTheFloor) {
    forestType = ForestType::TEMPLE;
    static Ref<Node> companion, foe;
    static float beside;
    dummy->SetPosition({80, -2.7f});
    auto companions = BattleField::addCombatants[Combatant::Companion];
    // a companion that stays near the monster's height
    BattleField::addCombatants[Combatant::Companion] = [](std::vector<Combatant>& all) {
        if (!foe) return;
        Vec3 at{20, foe->Position().y + beside};
        all.push_back({Combatant::Companion, companion, companion, at, 1000, 0, true});
    };
    companion = Node::Create("Companion");
    for (float way : {-.4f, 0.f, .4f})
        for (int row = 0; row < 3; row++) {  // each monster stands in one of three rows
            EnemyControlEvent& monster = Make("charon", 10, 1e6);
            foe = monster.Root();
            beside = way;
            Loop::Run(600);
            EXPECT_NEAR(foe->LocalPosition().y, 0, 1) << way << ", " << monster.ViewId();
            Here::Remove(foe);
            Loop::Step();
        }
    BattleField::addCombatants[Combatant::Companion] = companions;
    forestType = ForestType::NONE;
}

// Thirty monsters attack one target, and each dies after its third attack. None stands idle for good, and no spot stays
// reserved.
TEST_F(MonstersTest, InACrowdEveryoneGetsATurn) {
    std::map<EnemyControlEvent*, int> strikes;
    for (int i = 0; i < 30; i++) strikes[&Make(i % 3 ? "charon" : "Genie", float(i) * 1.3f)] = 0;
    std::map<EnemyControlEvent*, State> last;
    int left = 30;
    for (int i = 0; i < 60 * 120 && left; i++) {
        Loop::Step();
        for (auto& [monster, count] : strikes) {
            State now = monster->enemyBehaviourEvent;
            bool begins = now != last[monster] && (now == State::Attack || now == State::Skill);
            last[monster] = now;
            if (!begins) continue;
            count++;
            if (count != 3) continue;
            monster->m_pEnemyInfo->EnemyTakeDamage(1000, 1, 0);
            left--;
        }
    }
    for (auto& [monster, count] : strikes)
        EXPECT_EQ(count, 3) << monster->node->name << " at " << X(*monster) << " does "
                            << EnumName(monster->enemyBehaviourEvent);
}

// Freezing ends an attack that has begun. A player's skill ends the freeze, and throws the monster.
TEST_F(MonstersTest, WhoIsFrozenStrikesNobodyAndIsThrownBySkills) {
    EnemyControlEvent& monster = Make("Genie", 10, 1e6);
    monster.skills[0].cooldown = 99;  // prevents its skill, whose shot could still be flying after the freeze
    auto strikes = [&] { return monster.enemyBehaviourEvent == State::Attack; };
    ASSERT_TRUE(Loop::RunUntil(strikes, 60));
    monster.ApplyStatusEffect(0);
    Loop::Run(150);
    EXPECT_FALSE(Node::FindComponent<EnemyBullet>());
    monster.InstantiateSkillHitEffect("Bash", true, dummy);
    monster.Struck({Strike::Skill, dummy, "skill_last_damage_1", 20, "Bash"});
    Loop::Run(30);
    EXPECT_EQ(monster.enemy->AnimationName(), "Hit3");
    EXPECT_TRUE(Loop::RunUntil(strikes, 60));
}

TEST_F(MonstersTest, WhoTouchesAFrozenBlowIsNotHurt) {
    Ref<Node> companion = StandingCompanion();
    EnemyControlEvent& monster = Make("charon", 17, 1e6);
    auto strikes = [&] {
        return monster.enemyBehaviourEvent == State::Attack && monster.Damage->Get<Shape>()->IsEnabled();
    };
    ASSERT_TRUE(Loop::RunUntil(strikes, 60));
    monster.ApplyStatusEffect(0);
    companion->SetPosition({200, -2.7f});
    Loop::Run(5);
    double before = companion->Get<Pet_Info>()->tempPetHp;
    companion->SetPosition({20, -2.7f});
    Loop::Run(5);
    EXPECT_TRUE(monster.Damage->Get<Shape>()->IsEnabled());
    EXPECT_EQ(companion->Get<Pet_Info>()->tempPetHp, before);
}

TEST_F(MonstersTest, AfterThePlayersFallTheyStandStill) {
    EnemyControlEvent &near = Make("charon", 17, 1e6), &far = Make("Genie", 0, 1e6);
    Loop::Run(20);
    CurHp = 0;
    Loop::Run(180);
    for (auto* monster : {&near, &far}) EXPECT_EQ(monster->enemy->AnimationName(), "Idle");
}

// Each blow, skill and shot hits its target, a player or a companion, if the target stands still.
TEST_F(MonstersTest, WhateverAKindDoesReachesWhomItIsFor) {
    BattleField::addCombatants[Combatant::Character] = players;
    SceneName = "Forest";
    Ref<Node> player = Here::Make("PlayerMaleForest");
    player->Child(0)->Get<PlayerController>()->SetEnabled(false);
    returnDamage = .001f;  // a monster that hits the player loses health, which shows the hit
    Ref<Node> companion = StandingCompanion();
    double& health = companion->Get<Pet_Info>()->tempPetHp;
    for (auto& name : Templates::Names("object")) {
        Ref<Node> pattern = Templates::Find(name);
        if (pattern->Tag() != "EnemyParent" || !pattern->Child(0)->Get<EnemyControlEvent_Stage>()) continue;
        for (bool alone : {true, false}) {
            companion->SetActive(!alone);
            player->SetPosition({alone ? 20.f : 200.f, -2.7f});
            EnemyControlEvent& monster = Make(name, 4, 1e6);
            EnemyInfo& info = *monster.m_pEnemyInfo;
            info.EnemyLevel = 1000;  // nobody dodges it
            for (int strike = 0; strike < 5; strike++) {
                double before = health, own = info.tempEnemyHp;
                std::string motion;
                auto strikes = [&] {
                    motion = monster.enemy->AnimationName();
                    return motion == "Skill" || motion.starts_with("Attack");
                };
                EXPECT_TRUE(Loop::RunUntil(strikes, 20)) << name;
                monster.returnEnemy = true;  // it begins no other attack until all shots have flown
                Loop::Run(180);
                monster.EnemyAnim(true, "Idle", 1);
                monster.returnEnemy = false;
                monster.skills[0].cooldown = 0;
                EXPECT_TRUE(alone ? info.tempEnemyHp < own : health < before)
                    << name << "'s " << motion << " on a " << (alone ? "player" : "companion") << " from "
                    << X(monster);
            }
            Here::Remove(monster.Root());
            Loop::Step();
        }
    }
    returnDamage = 0;
    SceneName.clear();
}

// A monster at a wall is not thrown through it, and keeps striking.
TEST_F(MonstersTest, BetweenWallsNobodyIsThrownOutOrBacksAway) {
    struct Case {
        ForestType type;
        const char* name;
        float apart = 1e9f;  // greatest distance to its target when it strikes
    };
    for (auto [type, name, apart] : {Case{ForestType::DAILYDUNGEON, "Thunder Owl"},
                                     {ForestType::DAILYDUNGEON, "Forge Imp"},
                                     {ForestType::DESPAIRTOWER, "Leathan", 3.1f}}) {
        forestType = type;
        EnemyControlEvent& monster = Make(name, 38, 1e6);
        dummy->SetPosition({36, -2.7f});
        Loop::Run(2);
        monster.Struck({Strike::Skill, dummy, "skill_last_damage_1", 36, "Unlimited Blades"});
        dummy->SetPosition({39, -2.7f});
        float farthest = 0;
        int strikes = 0;
        State last = State::Hit;
        for (int i = 0; i < 60 * 20; i++) {
            Loop::Step();
            farthest = std::max(farthest, monster.node->Position().x);
            State now = monster.enemyBehaviourEvent;
            bool begins = now != last && (now == State::Attack || now == State::Skill);
            last = now;
            if (!begins) continue;
            strikes++;
            EXPECT_LT(std::abs(X(monster) - 39), apart) << name;
        }
        EXPECT_LT(farthest, 39.8f) << name;
        EXPECT_GT(strikes, 1) << name;
        Here::Remove(monster.Root());
        Loop::Step();
    }
    forestType = ForestType::NONE;
}

// Bosses hit a player who stands inside them, beside them, or at the end of their reach.
TEST_F(MonstersTest, BossesAlsoStrikeWhoIsNearerThanTheyWouldLike) {
    BattleField::addCombatants[Combatant::Character] = players;
    SceneName = "Forest";
    Ref<Node> player = Here::Make("PlayerMaleForest");
    player->Child(0)->Get<PlayerController>()->SetEnabled(false);
    returnDamage = .001f;
    for (const char* name :
         {"Tren", "Titan", "Normus", "Overlord", "Salvathor", "Reaper", "Kutum", "Hoodlime", "Volcan", "Knicks",
          "Desto", "Nagaraja", "Nereid", "Pandius", "Depraved titan", "Malika", "Golem"}) {
        EnemyControlEvent& boss = Make(name, 20, 1e6);
        EnemyInfo& info = *boss.m_pEnemyInfo;
        info.EnemyLevel = 1000;  // nobody dodges it
        for (float apart : {.2f, 1.f, 2.4f})
            for (int side : {-1, 1}) {
                player->SetPosition({20 + float(side) * apart, -2.7f});
                boss.returnEnemy = true;
                boss.enemy->flipX = side > 0;
                boss.EnemyAnim(false, "Attack1", 1);
                double before = info.tempEnemyHp;
                Loop::Run(180);
                EXPECT_LT(info.tempEnemyHp, before) << name << " at " << apart * float(side);
            }
        Here::Remove(boss.Root());
        Loop::Step();
    }
    returnDamage = 0;
    SceneName.clear();
}

// A hit pushes a boss equally far in a room that is drawn larger. Otherwise companions would push it away faster than
// it walks.
TEST_F(MonstersTest, NobodyIsPushedFartherInALargerRoom) {
    struct Case {
        ForestType type;
        float room, far;
    };
    for (auto [type, room, far] : {Case{ForestType::FOREST, 1, .6f},
                                   {ForestType::FOREST, 2, .6f},
                                   // in the temple monsters are smaller, and are pushed less far
                                   {ForestType::TEMPLE, 1, .375f}}) {
        forestType = type;
        EnemyControlEvent& boss = Make("Kutum", 20, 1e6);
        boss.Root()->Parent()->SetLocalScale({room, room, room});
        boss.Root()->SetLocalScale({1 / room, 1 / room, 1 / room});
        float from = X(boss);
        dummy->SetPosition({from, -2.7f});
        boss.EnemyBounceAnimation("", true, Strike::Companion, "", 0, false);
        while (boss.IsThrown()) {
            boss.Land();
            Loop::Step();
        }
        EXPECT_NEAR(X(boss) - from, far, .08f) << room;
        Here::Remove(boss.Root());
        Loop::Step();
    }
    forestType = ForestType::NONE;
}

// Each boss walks from afar to a player who stands still. Where it stops, each of the listed attacks must hit him.
TEST_F(MonstersTest, BossesStopWhereTheirBlowsReach) {
    BattleField::addCombatants[Combatant::Character] = players;
    SceneName = "Forest";
    Ref<Node> player = Here::Make("PlayerMaleForest");
    player->Child(0)->Get<PlayerController>()->SetEnabled(false);
    player->SetPosition({20, -2.7f});
    returnDamage = .001f;
    struct Case {
        const char* name;
        std::set<std::string> wanted;
        ForestType type = ForestType::FOREST;
    };
    for (auto [name, wanted, type] : {Case{"Titan", {"Attack1", "Attack2", "Skill"}},
                                      {"Malika", {"Attack1", "Attack2"}},
                                      {"Gan Ceann", {"Skill"}},
                                      {"Normus", {"Skill"}},
                                      {"Cieflur", {"Attack1", "Attack2", "Attack3", "Skill"}},
                                      {"Titan", {"Attack1", "Attack2"}, ForestType::TEMPLE},
                                      {"Nagaraja", {"Attack1", "Attack2", "Skill"}, ForestType::TEMPLE},
                                      {"Leathan", {"Attack1", "Attack2", "Skill"}, ForestType::DESPAIRTOWER}}) {
        bool temple = type == ForestType::TEMPLE;
        forestType = type;
        EnemyControlEvent& boss = Make(name, 4, 1e6);
        if (temple) boss.Root()->Parent()->SetLocalScale({2, 2, 2});  // the temple's rooms are drawn twice as large
        player->SetPosition({20, -2.7f, temple ? -2.7f : 0});
        EnemyInfo& info = *boss.m_pEnemyInfo;
        info.EnemyLevel = 1000;
        static_cast<EnemyControlEvent_StageBoss&>(boss).known = wanted.contains("Skill");
        std::string all;
        for (int strike = 0; strike < 40 && !wanted.empty(); strike++) {
            std::string motion;
            Loop::RunUntil(
                [&] {
                    motion = boss.enemy->AnimationName();
                    return motion.starts_with("Skill") || motion.starts_with("Attack");
                },
                20);
            double own = info.tempEnemyHp;
            boss.returnEnemy = true;
            Loop::Run(180);
            boss.EnemyAnim(true, "Idle", 1);
            if (info.tempEnemyHp < own) wanted.erase(motion);
            all += " " + motion + "@" + ToText(20 - X(boss), "0.0");
            boss.returnEnemy = false;
            boss.skills[0].cooldown = wanted.contains("Skill") ? 0 : 99;
        }
        EXPECT_TRUE(wanted.empty()) << name << "'s " << *wanted.begin() << " never meets anybody:" << all;
        Here::Remove(boss.Root());
        Loop::Step();
    }
    returnDamage = 0;
    SceneName.clear();
    forestType = ForestType::NONE;
}

}  // namespace
