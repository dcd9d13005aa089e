// This test plays one game; the other player's game is a bare RoomClient that sends and receives what games tell each
// other.
#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "game/Start.h"
#include "game/battle/effects/DamageTexts.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/RoomRecords.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Dungeons.h"
#include "game/multiplayer/monsters/PhotonNetworkEnemyController.h"
#include "sandbox/rooms/RoomServer.h"

using namespace GameInformation;

namespace {

struct OtherGamesMonster : Component, NetworkedComponent {
    Values state, read;
    std::string heard;
    void WriteStream(Values& values) override { values = state; }
    void ReadStream(StreamReader& reader) override {
        read.clear();
        for (Value next = reader.Next(); next.index(); next = reader.Next()) read.push_back(next);
    }
    void EnemyTakeDamage(double damage, int type, int slot, int) {
        heard += std::to_string(int(damage)) + "," + std::to_string(type) + "," + std::to_string(slot) + " ";
    }
    void TempEnemyDEF(double left) { heard += std::to_string(int(left)) + " left, "; }
    void TempPetSubtractDefToEnemy(std::vector<float>) {}
    void TempPetSubtractDefToEnemyDuration(std::vector<float>) { heard += "weak "; }
    void UpdateMonsterDying(int, float) { heard += "dies "; }
};
FIELDS(OtherGamesMonster, Component)
PEER_CALLS(OtherGamesMonster, EnemyTakeDamage, TempEnemyDEF, TempPetSubtractDefToEnemy,
           TempPetSubtractDefToEnemyDuration)
OWNER_CALLS(OtherGamesMonster, UpdateMonsterDying)

struct NetworkMonsters : testing::Test {
    sandbox::RoomServerCore core;
    RoomClient other;
    List<std::string> errors;
    LogWatcher before;
    const char* kind = "Lupin";

    void SetUp() override {
        before = SetLogWatcher([this](bool isError, std::string_view line) {
            if (isError) errors.Add(std::string(line));
            return isError;
        });
        GameStart::Prepare();
        SceneName = "Forest";
        forestType = ForestType::FOREST;
        Here::room = "stage";
        Tutorial_ID = completedTutorialId;
        RoomClient::Game().ResetConnection();
        for (auto* client : {&other, &RoomClient::Game()})
            client->SetTransportMaker(sandbox::LocalTransportMaker(core));
        other.make = sandbox::MakeNetworkNode<OtherGamesMonster>;
    }
    void TearDown() override {
        SceneName.clear();
        Here::room.clear();
        Tutorial_ID = 0;
        RoomClient::Game().ResetConnection();
        RoomClient::Game().SetTransportMaker(MakeUdpTransport);
        Loop::Reset();
        Templates::Clear();
        SetLogWatcher(before);
        EXPECT_EQ(errors, List<std::string>());
    }
    static void Join(RoomClient& client) {
        client.Connect("0.1");
        client.Poll();
        client.JoinOrCreate("stage", {});
        client.Poll();
    }
    void Meet(bool thisOneLeads) {
        RoomClient *first = &other, *second = &RoomClient::Game();
        if (thisOneLeads) std::swap(first, second);
        Join(*first);
        Join(*second);
        Pass(2);
    }
    void Pass(int frames) {
        while (frames-- > 0) {
            other.Poll();
            Loop::Step();
        }
    }
    static Values Numbers() { return {1, 100., 5., 10., 0., 0, 0, .05f, .5f, .9f, 0, 0, 0}; }
    static Values State(double health, Vec3 at, const char* motion) {
        return {GameManager::ObjectToByte(EnemyStat{health}),
                at,
                true,
                0.f,
                2.f,
                0.f,
                0.f,
                0.f,
                std::string("FirstLayer1_1"),
                std::string(motion),
                1.f,
                true,
                1.5f,
                false,
                std::string(),
                false,
                3.f,  // freeze: seconds left
                true,
                true,
                4.f,  // poison: seconds left
                false,
                std::string(),
                false,
                2.f,  // stun: seconds left
                std::string(),
                false,
                .4f,
                0,  // the bar's `fillOrigin`
                false,
                0.f,
                1};
    }
};

TEST_F(NetworkMonsters, ACopyStandsMovesSuffersAndFallsAsItsLeaderSays) {
    Meet(false);
    Ref<Node> led = other.InstantiateRoomObject(kind, {}, {}, Numbers());
    auto& teller = *led->Get<OtherGamesMonster>();
    int view = led->Get<NetworkView>()->id;
    auto isMissSeen = [&] {
        other.Call(led->Get<NetworkView>(), "DodgeDamage", RoomTarget::Others, {view});
        Pass(2);
        return bool(Node::FindComponent<EnemyShowText>());
    };
    EXPECT_FALSE(isMissSeen()) << "its place is not known yet";
    teller.state = State(80, {6, 0, 0}, "Walk");
    Pass(12);
    EXPECT_TRUE(isMissSeen());
    Ref<Node> root = RoomClient::Game().FindView(view)->node;
    auto monster = root->Child(0)->Get<EnemyControlEvent>();
    EXPECT_EQ(monster->m_pEnemyInfo->tempEnemyHp, 80);
    EXPECT_EQ(root->LocalPosition(), Vec3(6, 0));
    EXPECT_TRUE(monster->enemy->flipX && monster->isPoisonFragment && !monster->isFreezeFragment);
    EXPECT_TRUE(monster->enemy->IsPlaying("Walk"));
    EXPECT_EQ(monster->m_SummonCurrentState, EnemyControlEvent::SummonState::Walking);

    teller.state = State(80, {7, 0, 0}, "Walk");
    float last = 6, widest = 0;
    for (int i = 0; i < 40; i++) {
        Pass(1);
        float x = root->LocalPosition().x;
        widest = std::max(widest, x - last);
        last = x;
    }
    EXPECT_NEAR(last, 7, .01f);
    EXPECT_LT(widest, .5f) << "it glides";

    monster->m_pEnemyInfo->SendDamage(30, 2, 1);  // this player has struck it
    Pass(2);
    EXPECT_EQ(teller.heard, "30,2,1 ");
    EXPECT_EQ(monster->m_pEnemyInfo->tempEnemyHp, 80) << "its leader decides";
    other.Call(led->Get<NetworkView>(), "UpdateMonsterDying", RoomTarget::Others, {view, 1.f});
    Pass(2);
    EXPECT_TRUE(monster->m_pEnemyInfo->wasDead);
    Pass(12);
    EXPECT_TRUE(monster->m_pEnemyInfo->Dead()) << "what was said before its fall";
    teller.state = State(60, {7, 0, 0}, "Idle");  // the next master says that the monster lives
    Pass(40);
    EXPECT_FALSE(monster->m_pEnemyInfo->wasDead);
    auto players = std::exchange(BattleField::addCombatants[Combatant::Character], [](auto& all) {
        auto somebody = Node::FindTagged("EnemyParent");
        all.push_back({Combatant::Character, somebody, somebody, {}, 1, 0, true});
    });
    Pass(12);
    EXPECT_NE(monster->node->LocalRotation().z, 0) << "one sees here, too, that it is about to strike";
    BattleField::addCombatants[Combatant::Character] = players;
}

TEST_F(NetworkMonsters, AMonsterThatFellJustBeforeAnotherGameLeadsStaysDown) {
    Meet(true);
    Ref<Node> root = RoomClient::Game().InstantiateRoomObject(kind, {}, {}, Numbers());
    auto info = root->Child(0)->Get<EnemyInfo>();
    Pass(2);
    info->EnemyTakeDamage(200, 1, 0);
    RoomClient::Game().SetMaster(other.Local().actor);
    Pass(2);
    auto& teller = *other.FindView(root->Get<NetworkView>()->id)->node->Get<OtherGamesMonster>();
    teller.state = State(60, {7, 0, 0}, "Idle");  // the new master has not heard of the monster's death
    Pass(40);
    EXPECT_TRUE(info->wasDead && info->Dead());
    EXPECT_EQ(teller.heard.substr(0, 13), "dies 60,1,0 6");
}

TEST_F(NetworkMonsters, OfAnotherGameAreSeenWhateverItsNamesHaveBesides) {
    Meet(false);
    for (auto [name, seen] : {std::pair("Lupin_12", "GdLupin"), {"Charon", "Gdcharon"}}) {
        Ref<Node> led = other.InstantiateRoomObject(name, {}, {}, Numbers());
        Pass(2);
        auto view = RoomClient::Game().FindView(led->Get<NetworkView>()->id);
        EXPECT_EQ(view ? view->node->name : "nothing", seen);
    }
}

TEST_F(NetworkMonsters, WhoFellBeforeThisGameCameIsNotSeen) {
    Meet(false);
    Values fallen = Numbers(), hurt = Numbers();
    // The last value is the monster's health. It is sent if the monster was kept over a lost connection.
    fallen.push_back(-1.);
    hurt.push_back(20.);
    Ref<Node> roots[2];
    for (int i : {0, 1}) {
        Ref<Node> led = other.InstantiateRoomObject(kind, {}, {}, i ? hurt : fallen);
        led->Get<OtherGamesMonster>()->state = State(i ? 20 : -1, {6, 0, 0}, "Idle");
        Pass(12);
        roots[i] = RoomClient::Game().FindView(led->Get<NetworkView>()->id)->node;
    }
    EXPECT_FALSE(roots[0]->Active());
    EXPECT_TRUE(roots[1]->Active());
}

TEST_F(NetworkMonsters, AMonsterThatArrivesAfterTheFightIsNotSeen) {
    Meet(false);
    auto stage = Node::Create("Stage")->Add<ForestGenerator>();
    stage->SetEnabled(false);
    for (bool isOver : {false, true}) {
        stage->isIncreaseExp = isOver;
        Ref<Node> led = other.InstantiateRoomObject(kind, {}, {}, Numbers());
        led->Get<OtherGamesMonster>()->state = State(80, {6, 0, 0}, "Idle");
        Pass(12);
        EXPECT_EQ(RoomClient::Game().FindView(led->Get<NetworkView>()->id)->node->Active(), !isOver);
    }
}

TEST_F(NetworkMonsters, MalikaRisesOnceThoughWhoLeadsNowHasNotSeenIt) {
    Join(other);
    Ref<Node> led = other.InstantiateRoomObject("Malika", {}, {}, Numbers());
    int view = led->Get<NetworkView>()->id;
    other.SetRoomProps({{"Risen", view}});
    Join(RoomClient::Game());
    Pass(12);
    auto info = RoomClient::Game().FindView(view)->node->Child(0)->Get<EnemyInfo>();
    EXPECT_EQ(info->tempMaxEnemyAttack, 20) << "twice as strong since";
    other.Disconnect();
    Pass(2);
    info->EnemyTakeDamage(95, 1, 0);
    Pass(120);
    EXPECT_EQ(info->tempEnemyHp, 5);
    info->EnemyTakeDamage(95, 1, 0);
    EXPECT_TRUE(info->wasDead);
}

TEST_F(NetworkMonsters, WhatAGuestDoesToACopyEndsThereToo) {
    Meet(false);
    Ref<Node> led = other.InstantiateRoomObject(kind, {}, {}, Numbers());
    auto& teller = *led->Get<OtherGamesMonster>();
    auto view = led->Get<NetworkView>();
    teller.state = State(80, {6, 0, 0}, "Walk");
    Pass(12);
    auto& monster = *RoomClient::Game().FindView(view->id)->node->Child(0)->Get<EnemyControlEvent>();
    monster.lastHitTime = Time::now;
    monster.ApplyStatusEffect(0);
    Pass(12);
    EXPECT_TRUE(monster.isFreezeFragment) << "who leads is still to hear of it";
    Pass(12);
    EXPECT_FALSE(monster.isFreezeFragment);
    EXPECT_EQ(monster.enemy->timeScale, 1) << "it moves again";

    double defence = monster.m_pEnemyInfo->tempEnemyDEF;
    using Slots = std::vector<float>;
    other.Call(view, "TempPetSubtractDefToEnemy", RoomTarget::Others, {Slots{0, .5f, 0, 0}});
    other.Call(view, "TempPetSubtractDefToEnemyDuration", RoomTarget::Others, {Slots{0, 1, 0, 0}});
    Pass(3);
    EXPECT_EQ(monster.m_pEnemyInfo->tempEnemyDEF, defence / 2);
    Pass(70);
    EXPECT_EQ(monster.m_pEnemyInfo->tempEnemyDEF, defence);
}

TEST_F(NetworkMonsters, WhoComesLateHearsOnlyOfWeaknessesThatLast) {
    Meet(true);
    Ref<Node> root = Here::Make(kind, Numbers(), true);
    auto& monster = *root->Child(0)->Get<EnemyControlEvent>();
    monster.m_pEnemyInfo->tempEnemyDEF = 10;
    monster.Weaken(EnemyControlEvent::Defence, 1, .5, 1);
    monster.SendWeakness(EnemyControlEvent::Defence, 1, .5f, 1);
    for (const char* heard : {"5 left, weak ", ""}) {
        RoomClient late;
        late.SetTransportMaker(sandbox::LocalTransportMaker(core));
        late.make = sandbox::MakeNetworkNode<OtherGamesMonster>;
        late.Connect("0.1");
        late.Poll();
        late.JoinOrCreate("stage", {});
        late.Poll();
        Pass(2);
        late.Poll();
        auto copy = late.FindView(root->Get<NetworkView>()->id);
        ASSERT_TRUE(copy);
        EXPECT_EQ(copy->node->Get<OtherGamesMonster>()->heard, heard);
        Pass(70);
    }
}

TEST_F(NetworkMonsters, ASkillThatTakesAShareOfHealthTakesItFromGuestsToo) {
    Meet(false);
    Ref<Node> led = other.InstantiateRoomObject("Snow queen", {}, {}, Numbers());
    auto& teller = *led->Get<OtherGamesMonster>();
    for (auto [motion, share] : {std::pair("Idle", 0.f), {"Skill", .1f}, {"Idle", .1f}, {"Attack1", 0.f}}) {
        teller.state = State(80, {6, 0, 0}, motion);
        Pass(12);
        Ref<Node> root = RoomClient::Game().FindView(led->Get<NetworkView>()->id)->node;
        EXPECT_EQ(root->Child(0)->Get<EnemyInfo>()->curSkillDamagePerPlayerHp, share) << motion;
    }
}

TEST_F(NetworkMonsters, OnlyDamageThatCanBeReachesWhoLeads) {
    Meet(true);
    Ref<Node> root = Here::Make(kind, Numbers(), true);
    auto info = root->Child(0)->Get<EnemyInfo>();
    Pass(12);
    auto copy = other.FindView(root->Get<NetworkView>()->id);
    Values written = copy->node->Get<OtherGamesMonster>()->read, told = State(0, {}, "");
    ASSERT_EQ(written.size(), told.size());
    for (std::size_t i = 0; i < told.size(); i++) EXPECT_EQ(written[i].index(), told[i].index()) << i;

    auto say = [&](const char* call, Values arguments) { other.Call(copy, call, RoomTarget::Others, arguments); };
    say("EnemyTakeDamage", {30., 1, 0, 0});
    say("EnemyTakeDamageNormal", {10., 1, 0, 0, std::string("Bo")});
    say("EnemyTakeDamage", {30., 9, 0, 0});
    say("EnemyTakeDamage", {30., 4, -7, 0});
    say("EnemyTakeDamage", {-500., 1, 0, 0});
    say("EnemyTakeDamage", {std::string("all"), 1, 0, 0});
    say("UpdateMonsterDying", {0, 1.f});
    say("MonsterRegen", {0, Vec3{900, 0, 0}});
    say("EnemyEffect", {77, 0});
    for (double drained : {20., -5.}) say("EnemyDrains", {drained, 0});
    Pass(3);
    EXPECT_EQ(info->tempEnemyHp, 60);
    EXPECT_EQ(info->DrainDamage, 20) << "it lives on guests, too";
    EXPECT_FALSE(info->wasDead);
    say("EnemyEffect", {0, 0});
    Pass(2);
    EXPECT_TRUE(root->Child(0)->Get<EnemyControlEvent>()->isFreezeFragment);
    errors.clear();  // the wrong argument above has logged an error
}

TEST_F(NetworkMonsters, WhoLedBeforeFollowsLikeEverybody) {
    Meet(true);
    Ref<Node> root = Here::Make(kind, Numbers(), true);
    Pass(12);
    auto copy = other.FindView(root->Get<NetworkView>()->id);
    copy->node->Get<OtherGamesMonster>()->state = State(80, {6, 0, 0}, "Walk");
    Loop::Run(60);
    RoomClient::Game().SetMaster(other.Local().actor);
    Pass(20);
    EXPECT_LT(root->LocalPosition().x, 4) << "it runs there";
    Pass(80);
    EXPECT_LT(Distance(root->LocalPosition(), {6, 0}), .01f);
    EXPECT_TRUE(root->Child(0)->Get<EnemyControlEvent>()->enemy->IsPlaying("Walk"));
}

TEST_F(NetworkMonsters, ABossUnderManyBlowsStrikesAndStandsAsWhereItIsLed) {
    auto known = MonsterNames::StageBossList;
    MonsterNames::StageBossList.Add("Tren");
    Meet(false);
    Ref<Node> led = other.InstantiateRoomObject("Tren", {}, {}, Numbers());
    auto view = led->Get<NetworkView>();
    auto& teller = *led->Get<OtherGamesMonster>();
    teller.state = State(80, {6, 0, 0}, "Idle");
    Pass(12);
    Ref<Node> root = RoomClient::Game().FindView(view->id)->node;
    teller.state = State(80, {9, 0, 0}, "Attack1");
    for (int blow = 0; blow < 12; blow++) {
        other.Call(view, "EnemyBounce", RoomTarget::Others,
                   {std::string("0"), false, view->id, 1, std::string(), 0, true});
        other.Call(view, "EnemyHitAnim", RoomTarget::Others,
                   {std::string("Player"), std::string("sword"), 0.f, std::string(), 0, 0, std::string("FirstAttack"),
                    view->id});
        Pass(8);
    }
    EXPECT_TRUE(root->Child(0)->Get<EnemyControlEvent>()->enemy->IsPlaying("Attack1"));
    EXPECT_NEAR(root->LocalPosition().x, 9, .7f);
    MonsterNames::StageBossList = known;
}

// A boss's health bar has five parts.
TEST_F(NetworkMonsters, ABossLooksTheSameToAllAndFightsOnWhenItsLeaderGoes) {
    Meet(false);
    Ref<Node> led = other.InstantiateRoomObject("Tren", {}, {}, Numbers());
    Values state = State(50, {6, 0, 0}, "Idle");
    // The number of values that a plain monster's bar has, and the number of values after them.
    constexpr int bar = 2, after = 3;
    Values last(state.end() - after, state.end());
    state.resize(state.size() - bar - after);
    for (int part = 0; part < 5; part++)
        for (const Value& value : Values{part == 2 ? .5f : 1.f, 0, part > 1}) state.push_back(value);
    state.insert(state.end(), last.begin(), last.end());
    led->Get<OtherGamesMonster>()->state = state;
    Pass(12);
    Ref<Node> root = RoomClient::Game().FindView(led->Get<NetworkView>()->id)->node;
    auto& boss = *root->Child(0)->Get<EnemyControlEvent>();
    ASSERT_EQ(boss.m_pEnemyInfo->BossHPList.Count(), 5);
    EXPECT_FALSE(boss.m_pEnemyInfo->BossHPList[1]->node->IsActiveIgnoringParents());
    EXPECT_EQ(boss.m_pEnemyInfo->BossHPList[2]->FillAmount(), .5f);
    other.Disconnect();
    Pass(60 * 4);
    EXPECT_TRUE(Here::IsRoomMaster());
    double health = boss.m_pEnemyInfo->tempEnemyHp;
    boss.m_pEnemyInfo->SendDamage(20, 1, 0);
    EXPECT_EQ(boss.m_pEnemyInfo->tempEnemyHp, health - 20) << "now it is this game's";
}

}  // namespace
