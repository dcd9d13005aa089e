// Raids: what each boss does, the ranking after the fight, and the ways home.
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Controls.h"
#include "game/battle/bosses/EnemyControlEvent_BossRaid.h"
#include "game/battle/bosses/SharedBoss.h"
#include "game/battle/hits/EnemyGravityPoint.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/modes/Raids.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

using namespace Hands;
using namespace GameInformation;

struct RaidTest : Playing {
    int lasts = sandbox::Raids::lasts;
    void TearDown() override {
        sandbox::Raids::lasts = lasts;
        Playing::TearDown();
    }
    static void WaitForBoss() {
        WaitFor("the boss", [] { return SharedBoss::Boss() && GeneratorParent::forestGenerator->entranceComplete; });
    }
    static void EnterRaid(int gate) {
        Tap("showHUDToggle");
        Tap("Boss raid");
        std::string own = "Gate" + std::to_string(gate);
        WaitFor("the gates", [&] {
            auto name = Node::FindActive(own + "/bossName");
            return name && !name->Get<Text>()->text.empty();
        });
        Tap(own + "/button");
        WaitForScene("BossRaid");
        WaitForBoss();
    }
    static void GoHome() {
        Tap("BossRaidRankingPanel/CloseButton");
        WaitForVillage();
    }
};

TEST_F(RaidTest, EachBossUsesAllItsSkillsAndHurtsWithThem) {
    PlayAs("rich");
    EnterRaid(1);
    Values numbers = SharedBoss::Boss()->node->Parent()->Get<NetworkView>()->data;
    Here::Remove(SharedBoss::Boss()->node->Parent());
    auto body = PlayerControlEvent::playerControlEvent();
    constexpr double health = 1e9;
    struct {
        const char* name;
        std::vector<const char*> skills;
    } bosses[] = {{"Demon", {"Skill", "AOE"}},
                  {"Lich", {"Skill", "AOE"}},
                  {"Dark knight", {"Skill", "AOE"}},
                  {"Golem", {"Skill", "AOE", "Skill2"}},
                  {"Dragon", {"Skill", "AOE", "Skill2"}},
                  {"Valkyrie", {"Skill", "AOE", "Skill2", "Skill3"}}};
    for (auto& boss : bosses) {
        SCOPED_TRACE(boss.name);
        Ref<Node> root = Here::Make(boss.name, numbers, true);
        root->SetPosition(PlayerController::playerController()->parent->Position());
        auto figure = root->Child(0)->Get<SkeletonAnimation>();
        std::set<std::string> used, hurt;
        constexpr int longest = 240 * 60;  // frames; a boss rests for 20 seconds after each skill
        for (int i = 0; i < longest && hurt.size() < boss.skills.size(); i++) {
            MaxHp = health;
            CurHp = 2 * health;  // twice as much, because one skill takes all of `MaxHp`
            Loop::Step();
            for (auto* skill : boss.skills)
                if (figure->IsPlaying(skill)) {
                    used.insert(skill);
                    if (CurHp < 2 * health) hurt.insert(skill);
                }
        }
        EXPECT_EQ(used.size(), boss.skills.size());
        EXPECT_EQ(hurt.size(), boss.skills.size());
        Here::Remove(root);
        Loop::Run(60);
    }

    // What one hit does: the share of `MaxHp` that it takes, and whether it throws the character down.
    struct {
        const char *boss, *motion;
        double share;
        bool down;
    } hits[] = {{"Dark knight", "Skill", .3, true}, {"Demon", "AOE", 0, true},          {"Dragon", "Roar", .3, false},
                {"Golem", "Skill2", 1, false},      {"Valkyrie", "Skill3", .03, false}, {"Lich", "Skill", .01, false}};
    for (auto& hit : hits) {
        SCOPED_TRACE(hit.boss);
        Ref<Node> root = Here::Make(hit.boss, numbers, true);
        body->controller->isDown = false;
        CurHp = 2 * (MaxHp = health);
        body->PlayerTakeDamage(7, true, hit.boss, hit.motion, root->Child(0)->Get<EnemyControlEvent>());
        EXPECT_NEAR((2 * health - CurHp) / health, hit.share, 1e-6);
        EXPECT_EQ(body->controller->isDown, hit.down);
        Here::Remove(root);
        Loop::Step();
    }
}

TEST_F(RaidTest, WhatTheLichThrowsDrawsOneInAndBursts) {
    PlayAs("rich");
    EnterRaid(1);
    auto numbers = SharedBoss::Boss()->node->Parent()->Get<NetworkView>()->data;
    Here::Remove(SharedBoss::Boss()->node->Parent());
    Ref<Node> root = Here::Make("Lich", numbers, true), player = PlayerController::playerController()->parent;
    Vec3 at = player->Position();
    auto lich = root->Child(0)->Get<EnemyControlEvent>();
    root->SetPosition(at + Vec3{9, 0});
    lich->returnEnemy = true;  // so that the lich does nothing else
    MaxHp = CurHp = 1e6;
    lich->InstantiateBullet("Skill", 0, player);
    Loop::Run(10);
    EXPECT_NEAR(CurHp, .99e6, 1e3);
    constexpr float outside = 4.5f;
    player->SetPosition(at - Vec3{outside, 0});
    Loop::Run(80);
    EXPECT_LT(at.x - player->Position().x, outside - 2);
    double before = CurHp;
    WaitFor("the burst", [&] { return CurHp < before; });
    EXPECT_NEAR(before - CurHp, .03e6, 1e3);
    WaitFor("its end", [] { return !Node::FindComponent<EnemyGravityPoint>(); });
}

TEST_F(RaidTest, BetweenTwoBlowsOneCanWaveToTheOthers) {
    PlayAs("rich");
    EnterRaid(1);
    Here::Remove(SharedBoss::Boss()->node->Parent());
    auto own = PlayerController::playerController();
    auto shows = [&](const char* motion) {
        return [own, motion] { return own->player->AnimationName().starts_with(motion); };
    };
    WaitFor("a moment of peace", shows("[Battle] Idle"));
    Tap("movementHUDToggle");
    Tap("emote_laugh");
    EXPECT_TRUE(shows("[Emotion] Laugh")());
    EXPECT_FALSE(Node::FindActive("movementContainer"));
    WaitFor("the end of it", shows("[Battle] Idle"));
    Tap("HPpotionBtn");
    Tap("movementHUDToggle");
    EXPECT_FALSE(Node::FindActive("HPpotionList")) << "it would lie below";
    for (const char* open : {"movementContainer", "HPpotionList"}) {
        EXPECT_TRUE(Node::FindActive(open));
        Input::Press("Escape");
        EXPECT_FALSE(Node::FindActive(open) || Node::FindActive("NoButton")) << "the back key folds what is open";
        if (open == std::string("movementContainer")) Tap("HPpotionBtn");
    }
    Tap("movementHUDToggle");
    WaitFor("the next one", [&] {
        Tap("emote_sleep");
        Loop::Run(5);
        return shows("[Emotion] Sleep")();
    });
    Tap("Attack");
    Loop::Run(5);
    EXPECT_TRUE(shows("[Attack]")()) << "nobody waves on while he strikes";
    WaitFor("the end of the blow", shows("[Battle] Idle"));
    float before = own->parent->Position().x;
    Input::Press("Left", 30);
    EXPECT_LT(own->parent->Position().x, before - .5f);
}

TEST_F(RaidTest, WhoWavesWhileHeFightsByHimselfStopsForIt) {
    PlayAs("rich");
    EnterRaid(5);
    CurHp = MaxHp = 1e9;
    auto own = PlayerController::playerController();
    auto shows = [&](const char* motion) {
        return [own, motion] { return own->player->AnimationName().starts_with(motion); };
    };
    Tap("autoPlayOnButton");
    for (const char* emote : {"emote_laugh", "emote_sleep"}) {
        WaitFor("a blow", shows("[Attack]"));
        Tap("movementHUDToggle");
        Tap(emote);
        WaitFor("the emote", shows("[Emotion]"));
        WaitFor("the next blow", shows("[Attack]"));
        Loop::Run(60 * 4);  // until the emotes can be tapped again
    }
}

TEST_F(RaidTest, TheGatesOpenOnceALostLineIsBack) {
    PlayAs("rich");
    EventClient::Game().Close();
    Tap("showHUDToggle");
    Tap("Boss raid");
    Loop::Run(60);
    EXPECT_FALSE(Node::FindActive("Gate1/count"));
    EventClient::Game().Connect();
    WaitToSee("Gate1/count");
}

TEST_F(RaidTest, AnOpenListOfGatesShowsWhoGoesIn) {
    PlayAs("rich");
    Tap("showHUDToggle");
    Tap("Boss raid");
    WaitToSee("Gate1/count");
    auto says = [](const char* count) {
        return [count] { return Node::FindActive("Gate1/count")->Get<Text>()->text == count; };
    };
    WaitFor("the first count", says("0/5"));
    RoomClient other;
    other.SetServer(GameSettings::Get("server.rooms"));
    other.Connect("0.1");
    WaitFor("the next one", [&] {
        other.Poll();
        if (!other.GetRoom()) other.Join("BossRaid1");
        return says("1/5")();
    });
}

TEST_F(RaidTest, WhoIsMuchWeakerThanTheBossIsAskedAtHisGate) {
    sandbox::Protocol::isStrict = false;  // only the local servers tell how strong a boss is before one meets him
    PlayAs("traveller");
    Tap("showHUDToggle");
    Tap("Boss raid");
    WaitFor("the gates", [] {
        auto words = Node::FindActive("Gate2/outcome");
        return words && words->Get<Text>()->text == "Lv. 110";
    });
    for (const char* answer : {"NoButton", "YesButton"}) {
        Tap("Gate2/button");
        Tap(answer);
    }
    WaitForScene("BossRaid");
}

TEST_F(RaidTest, WhoIsTooSlowSeesTheRankingAndAClosedGate) {
    sandbox::Raids::lasts = 40;
    PlayAs("rich");
    EnterRaid(2);
    // one of Golem's blows takes all of `MaxHp`
    MaxHp = 1e7;
    CurHp = 1e9;
    SharedBoss::Boss()->EnemyTakeDamage(1e6, 1, 0);
    WaitToSee("personalRankingScroll");
    EXPECT_TRUE(Node::FindActive("myRankingUI"));
    EXPECT_FALSE(Node::FindActive("guildButton")->Get<Button>()->interactable);  // no guild has fought
    GoHome();
    Tap("showHUDToggle");
    Tap("Boss raid");
    WaitFor("the gates", [] { return Node::FindActive("Gate2/outcome")->Get<Text>()->text == "Unbeaten"; });
    Tap("Gate2/button");  // shows the ranking once more
    WaitToSee("BossRaidRankingPanel");
    EXPECT_EQ(Scenes::Active(), "Lobby");
    UIScreenManager::Instance()->ForceHide("BossRaidRankingPanel");
    DateTime::SetClock(
        [awake = DateTime::Now().AddSeconds(sandbox::Raids::bossRestSeconds), since = Time::RealSecondsSinceStart()] {
            return awake.AddSeconds(Time::RealSecondsSinceStart() - since);
        });
    WaitToSee("Gate2/count");
}

TEST_F(RaidTest, TheBackKeyLeavesTheRanking) {
    PlayAs("rich");
    EnterRaid(1);
    CurHp = MaxHp = 1e9;
    for (int i = 0; i < 60 && !Node::FindActive("personalRankingScroll"); i++)
        if (auto boss = SharedBoss::Boss()) {
            boss->EnemyTakeDamage(1e9, 1, 0);
            Loop::Run(60);
        }
    WaitToSee("personalRankingScroll");
    WaitFor("the closed room", [] { return Here::Waiting(); });
    Input::Press("Escape");
    Loop::Run(2);
    EXPECT_TRUE(Scenes::IsDestroyingScene() || Scenes::Active() != "BossRaid");
    WaitForVillage();
}

TEST_F(RaidTest, TheTowerHasARankingAndAWayHome) {
    PlayAs("rich");
    bossRaidRankType = 0;  // nobody has been in a raid before
    GuildBossRaid = true;
    Tap("showHUDToggle");
    Tap("Tower");
    WaitForScene("BattleTower");
    WaitForBoss();
    WaitToSee("bossIcon");
    EXPECT_TRUE(Node::FindActive("bossIcon")->Get<Image>()->sprite);
    EXPECT_FALSE(Node::FindActive("AutoRepeat")) << "it ends with a ranking, not with another try";
    EXPECT_TRUE(Node::FindActive("timeAttack"));
    EXPECT_FALSE(Node::FindActive("staminaValue")) << "it would cover the clock";
    Ref<Node> graph = Node::FindActive("damageGraphButton"),
              party = UIScreenManager::Instance()->GetActiveScreen("ForestHUDPanel")->node->FindInTree("partyPopUp");
    party->SetActive(true);
    EXPECT_GT(SceneView::MiddleOnScreen(*graph).x - SceneView::MiddleOnScreen(*party).x,
              (graph->Size().x + party->Size().x) / 2)
        << "members of a party who fight here stand at the left";
    CurHp = MaxHp = 1e9;
    Tap("damageGraphButton");
    EXPECT_FALSE(Node::FindActive("guildlGraphScroll"));
    Tap("DamageGraphPanel/Close");
    Loop::Run(5);
    EXPECT_FALSE(Node::FindActive("DamageGraphPanel"));
    Tap("damageGraphButton");
    WaitToSee("DamageGraphPanel");
    WaitFor("his fall", [] {
        if (auto boss = SharedBoss::Boss()) boss->EnemyTakeDamage(1e12, 1, 0);
        return Node::FindActive("personalRankingScroll") != nullptr;
    });
    EXPECT_FALSE(Node::FindActive("DamageGraphPanel"));
    WaitFor("room for the next boss", [&] { return servers.rooms.core.PlayersIn("bbTest").empty(); });
    Loop::Run(60);
    EXPECT_FALSE(Node::FindActive("LoadingWindowPanel2")) << "the ranking can still be read";
    GoHome();
    Tap("showHUDToggle");
    Tap("Tower");
    WaitForBoss();  // the next boss is there
}

TEST_F(RaidTest, AmongRivalsTheBossesFallEndsNothing) {
    PlayAs("rich");
    EnterRaid(6);
    CurHp = MaxHp = 1e9;
    WaitFor("his fall", [] {
        SharedBoss::Boss()->EnemyTakeDamage(1e12, 1, 0);
        return SharedBoss::Boss()->Dead();
    });
    // The message says where the prizes are, because no panel with a result opens here.
    WaitToSee("topNotificationPanel/message");
    Loop::Run(60 * 2);
    bossIsDie = true;  // as when the event server reports the win late
    Loop::Run(10);
    EXPECT_EQ(Time::scale, 1) << "he falls only once";
    EXPECT_FALSE(GeneratorParent::forestGenerator->isIncreaseExp) << "or nobody could be struck any more";
    EXPECT_TRUE(Node::FindActive("Attack"));
    CurHp = 0;
    auto body = PlayerControlEvent::playerControlEvent();
    body->Die(true, true);
    WaitForVillage();
    Tap("showHUDToggle");
    Tap("Boss raid");
    WaitToSee("Gate6/outcome");
    Tap("Gate6/button");
    WaitForScene("BossRaid");
    WaitFor("the field", [] { return GeneratorParent::forestGenerator->entranceComplete; });
    Loop::Run(60);
    EXPECT_FALSE(Node::FindActive("BossBar")) << "he is not there any more";
    WaitToSee("topNotificationPanel/message");
    EXPECT_EQ(Node::FindActive("topNotificationPanel/message")->Get<Text>()->text, "Dark Knight: Beaten");
    // The game returns to the village by itself, because there is no rival to fight either.
    WaitForVillage();
}

TEST_F(RaidTest, NobodyWalksOutOfThePicture) {
    PlayAs("rich");
    EnterRaid(1);
    auto own = PlayerController::playerController()->parent;
    for (const char* way : {"Down", "Left", "Up", "Right"}) {
        CurHp = MaxHp = 1e9;
        Input::Press(way, 400);
        Loop::Run(60);
        Vec2 at = SceneView::MiddleOnScreen(*own);
        EXPECT_TRUE(at.x > 100 && at.x < 1180 && at.y > 100 && at.y < 700) << way << " " << at.x << " " << at.y;
    }
}

TEST_F(RaidTest, WhoWinsAmongRivalsComesHomeOnceNoneIsLeft) {
    PlayAs("rich");
    EnterRaid(6);
    CurHp = MaxHp = 1e9;
    RoomClient other;
    other.make = [](const std::string&) { return Node::Create("unseen"); };
    other.SetServer(GameSettings::Get("server.rooms"));
    other.Connect("0.1");
    ScopedFrameHook polls([&] { other.Poll(); });
    WaitFor("a rival", [&] {
        if (!other.GetRoom()) other.Join("BossRaid_pvp");
        return RoomClient::Game().Players().size() == 2;
    });
    WaitFor("his fall", [] {
        SharedBoss::Boss()->EnemyTakeDamage(1e12, 1, 0);
        return SharedBoss::Boss()->Dead();
    });
    WaitToSee("topNotificationPanel/message");
    Loop::Run(60 * 12);
    EXPECT_EQ(Scenes::Active(), "BossRaid") << "there is still somebody to fight";
    other.SetLocalProps({{"GuildID", GuildID}});  // now the rival is of the same guild and cannot be struck
    WaitForVillage();
}

TEST_F(RaidTest, EachBossShowsItsBoxesAndForWhichPlaces) {
    PlayAs("rich");
    UIScreenManager::Instance()->Show("BossRaidRewardInfoPanel");
    auto says = [](const std::string& words) {
        auto texts =
            UIScreenManager::Instance()->GetActiveScreen("BossRaidRewardInfoPanel")->node->GetAllInChildren<Text>();
        return std::any_of(texts.begin(), texts.end(), [&](auto& one) { return one->text == words; });
    };
    WaitFor("the boxes", [&] { return says("Rank 2 ~ 3"); });
    EXPECT_TRUE(says("If it survives:\nRank 1 ~ 10")) << "whoever was best there gets the same";
    for (int pages = 1; !says("Valkyrie rewards"); pages++) {
        ASSERT_LT(pages, 10);
        Tap("rightBtn");
    }
}

TEST_F(RaidTest, WhosePartyWaitsInTheVillageStaysInIt) {
    PlayAs("rich");
    PartyManager::Instance().EmitCreate("Hares", 0, 0, "", 3);
    WaitToSee("PartyInfoPanel");
    UIScreenManager::Instance()->AllBack();
    Tap("showHUDToggle");
    Tap("Tower");
    WaitForScene("BattleTower");
    WaitForBoss();
    Tap("ForestHUDPanel/Pause");
    Tap("PausePanel/Leave");
    Tap("PausePanel/Go");
    WaitForVillage();
    EXPECT_EQ(PartyLink::partyState, PartyState::MASTER);
}

TEST_F(RaidTest, WhoseLineWasLostAtTheEndSeesTheRanking) {
    PlayAs("rich");
    for (auto [gate, state] : {std::pair(1, 1), {3, -1}}) {
        std::string room = "BossRaid" + std::to_string(gate);
        EnterRaid(gate);
        CurHp = MaxHp = 1e9;
        Loop::Run(60);
        RoomClient::Game().Disconnect();
        WaitFor("the empty room", [&] { return servers.rooms.core.PlayersIn(room).empty(); });
        auto back = DateTime::Now().AddSeconds(600).milliseconds / 1000;
        servers.store.Put(room, sandbox::RaidRoom{.state = state, .until = back});
        WaitToSee("personalRankingScroll");
        EXPECT_EQ(bool(Node::FindActive("tropyUI")), state == 1);
        WaitFor("the way out of the room", [] { return !RoomClient::Game().GetRoom(); });
        RoomClient::Game().Disconnect();  // the ranking needs no connection
        Loop::Run(30);
        GoHome();
    }
}

TEST_F(RaidTest, WhoHearsNothingOfTheEndSeesTheRankingOnceTheLineIsBack) {
    PlayAs("rich");
    for (auto [gate, isLostBefore] : {std::pair(1, true), {2, false}}) {
        EnterRaid(gate);
        CurHp = MaxHp = 1e9;
        if (isLostBefore) EventClient::Game().Close();
        WaitFor("his fall", [] {
            SharedBoss::Boss()->EnemyTakeDamage(1e12, 1, 0);
            return SharedBoss::Boss()->Dead();
        });
        Loop::Run(10);
        EventClient::Game().Close();
        WaitFor("the end", [] { return GeneratorParent::forestGenerator->isIncreaseExp; });
        Loop::Run(300);
        EXPECT_FALSE(Node::FindActive("personalRankingScroll"));
        EventClient::Game().Connect();
        WaitToSee("personalRankingScroll");
        GoHome();
    }
}

TEST_F(RaidTest, ABossWhoseFallWentDownWithTheLineHasFallenOnceItIsBack) {
    PlayAs("rich");
    EnterRaid(1);
    CurHp = MaxHp = 1e9;
    Loop::Run(60);
    SharedBoss::Boss()->EnemyTakeDamage(1e12, 1, 0);
    RoomClient::Game().Disconnect();
    WaitFor("the end", [&] { return servers.store.Get<sandbox::RaidRoom>("BossRaid1")->state == 1; });
}

TEST_F(RaidTest, TheRankingShowsTheBoxOnceTheServersKnowOfTheFall) {
    PlayAs("rich");
    EnterRaid(1);
    CurHp = MaxHp = 1e9;
    Loop::Run(60);
    Loop::Off(poll);
    // The room service stays silent.
    poll = Loop::On(Loop::Phase::Receive, [this] {
        servers.web.Poll(0);
        servers.events.Poll();
    });
    SharedBoss::Boss()->EnemyTakeDamage(1e12, 1, 0);
    WaitFor("the question for the ranking", Connecting::IsAnyActive);
    EXPECT_FALSE(Node::FindActive("personalRankingScroll"));
    Loop::Off(poll);
    poll = Loop::On(Loop::Phase::Receive, [this] { servers.Poll(); });
    WaitToSee("personalRankingScroll/Row0/icon");
    auto gold = [](const char* part) { return Node::FindActive(part)->Get<Text>()->text; };
    EXPECT_EQ(gold("Prizes/Item0/Item0Count") + " " + gold("Prizes/Item0/Name"), "11250 Gold");
    GoHome();
}

TEST_F(RaidTest, WhoComesAsTheBossFallsSeesTheRanking) {
    PlayAs("rich");
    Tap("showHUDToggle");
    Tap("Boss raid");
    WaitToSee("Gate1/count");
    Tap("Gate1/button");
    WaitForScene("LoadingScreen");
    servers.store.Put("BossRaid1",
                      sandbox::RaidRoom{.state = 1, .until = DateTime::Now().AddSeconds(600).milliseconds / 1000});
    WaitToSee("personalRankingScroll");
}

TEST_F(RaidTest, WhoFallsWithTheBossSeesTheRanking) {
    PlayAs("rich");
    EnterRaid(1);
    Loop::Run(60);
    CurHp = 0;
    PlayerControlEvent::playerControlEvent()->Die(true, true);
    Loop::Run(60);
    WaitFor("his fall", [] {
        SharedBoss::Boss()->EnemyTakeDamage(1e12, 1, 0);
        return SharedBoss::Boss()->Dead();
    });
    WaitToSee("personalRankingScroll");
    GoHome();
}

TEST_F(RaidTest, WhoFellBeforeTheEndHearsInTheVillageThatTheRaidIsWon) {
    sandbox::Protocol::isStrict = false;  // only the local servers tell who has left whether he gets something
    PlayAs("rich");
    EnterRaid(1);
    Loop::Run(60);
    SharedBoss::Boss()->EnemyTakeDamage(1e3, 1, 0);
    Loop::Run(60);
    CurHp = 0;
    PlayerControlEvent::playerControlEvent()->Die(true, true);
    WaitForVillage();
    EXPECT_EQ(Message(), "You fell, but the boss is still wounded. Go and finish it off!");
    Tap("DynamicErrorPanel/OkayButton");
    const int letters = MailCounter;
    sandbox::Raids::Of(servers.events).End("BossRaid1", true);
    WaitFor("the good news", [] {
        auto words = Node::FindActive("topNotificationPanel/message");
        return words &&
               words->Get<Text>()->text == "The boss is down! Today's first reward is in your bag or your mail.";
    });
    WaitFor("the letter's badge", [&] { return MailCounter > letters; });
}

TEST_F(RaidTest, AGateThatDoesNotAnswerChangesNoOtherFight) {
    PlayAs("rich");
    Tap("showHUDToggle");
    Tap("Boss raid");
    WaitToSee("Gate6/outcome");
    EventClient::Game().Close();
    Tap("Gate6/button");
    EXPECT_EQ(Message(), "The connection is unstable. Please try again.");
    Tap("OkayButton");
    EXPECT_EQ(bossRaidPVPType, pvpType::Impossible) << "or nobody could hurt one in the arena";
    EventClient::Game().Connect();
}

TEST_F(RaidTest, ForWhomNoPlaceIsLeftOnTheWayHearsSo) {
    PlayAs("rich");
    Tap("showHUDToggle");
    Tap("Boss raid");
    WaitToSee("Gate1/count");
    Tap("Gate1/button");
    WaitForScene("LoadingScreen");
    RoomClient others[5];
    for (auto& other : others) {
        other.SetServer(GameSettings::Get("server.rooms"));
        other.Connect("0.1");
    }
    WaitFor("the others", [&] {
        for (auto& other : others) {
            other.Poll();
            if (!other.GetRoom()) other.Join("BossRaid1");
        }
        return servers.rooms.core.PlayersIn("BossRaid1").size() == std::size(others);
    });
    WaitForVillage();
    WaitToSee("DynamicErrorPanel");
}
