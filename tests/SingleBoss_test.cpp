// The boss Spirit Reaver: the way to him from the village, with a team or through the queue, the fight, the gold and
// the way home.
#include "game/modes/singleboss/SingleBoss.h"

#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "engine/world/Shape.h"
#include "game/battle/bosses/SharedBoss.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/PartyState.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Party.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/modes/singleboss/RaidTeam.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/World_test.h"
#include "sandbox/flow/SamplePlayers.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/LevelCurve.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

using namespace Hands;
using namespace GameInformation;

struct SingleBossTest : Playing {
    static void KillAllMonsters() {
        for (auto& root : List<Ref<Node>>(GeneratorParent::forestGenerator->AllEnemyPool))
            if (auto info = root ? root->Child(0)->Get<EnemyInfo>() : Ref<EnemyInfo>())
                info->EnemyTakeDamage(1e12, 1, 0);
    }
    static void WaitForFight() {
        WaitForScene("ForestBoss");
        WaitForWave();
        CurHp = MaxHp = 1e9;
    }
    static void FoundTeam() {
        UIScreenManager::Instance()->Show("BossRaidCreateTeam");
        Tap("Create");
        Tap("BossRaidMatchingPanel/startButton");
    }
    static void EnterBossFight() {
        WaitFor("him", [] {
            if (!SharedBoss::Boss()) KillAllMonsters();
            return bool(SharedBoss::Boss());
        });
    }
    static void DeclineToLeave() {
        Input::Press("Escape");
        WaitToSee("NoButton");
        Input::Press("Escape");
        Loop::Run(2);
    }
    static bool Home() { return Scenes::Active() == "Lobby" && Node::FindTagged("Player"); }
};

TEST_F(SingleBossTest, WhoQueuesAloneFightsAlone) {
    PlayAs("rich");
    auto character = Character();
    character.level = 125;  // wins more gold than 32 bits hold
    sandbox::Players::Save(servers.store, servers.store.All<sandbox::Account>().at(0), character);
    UIScreenManager::Instance()->Show("BossBattleReadyPanel");
    Tap("readyButton");
    WaitToSee("startButton");
    WaitToSee("readyButton");
    EXPECT_EQ(Node::FindActive("searchLabel")->Get<Text>()->text, "Time's up. Tap Ready to search again.");
    Tap("readyButton");
    WaitToSee("startButton");
    Tap("startButton");
    WaitForFight();
    auto before = Character().gold;
    EnterBossFight();
    auto& all = GeneratorParent::forestGenerator->AllEnemyPool;
    SharedBoss::Boss()->EnemyTakeDamage(SharedBoss::Boss()->origEnemyHp * .3, 1, 0);
    WaitFor("those whom he calls", [&] { return all.Count() == 3; });
    EXPECT_NEAR(GeneratorParent::forestGenerator->bossRaidHP->Get<Image>()->FillAmount(), .7, .001);
    SharedBoss::Boss()->EnemyTakeDamage(SharedBoss::Boss()->origEnemyHp * .55, 1, 0);
    auto him = SharedBoss::Boss()->node->Get<SkeletonAnimation>();
    auto strikes = [&] { return him->AnimationName().starts_with("Attack") || him->AnimationName() == "Skill"; };
    WaitFor("the end of his blow", [&] { return !strikes(); });
    WaitFor("what he does next", strikes);
    EXPECT_EQ(him->AnimationName(), "Skill") << "who is strong would see it in every other fight only";
    WaitFor("its hold", [] { return PlayerController::playerController()->isDown; });
    // One of his helpers falls before him, the others with him.
    all.back()->Child(0)->Get<EnemyInfo>()->EnemyTakeDamage(1e12, 1, 0);
    SharedBoss::Boss()->EnemyTakeDamage(1e12, 1, 0);
    Loop::Run(2);
    AutoHPPotionIsOn = true;
    AutoHPPotionValue = .5f;
    CurHp = .1 * MaxHp;
    WaitToSee("BossClearPanel");
    EXPECT_EQ(GeneratorParent::forestGenerator->Hp_UsedCount, 0);
    AutoHPPotionIsOn = false;
    EXPECT_FALSE(SharedBoss::Boss()->node->Parent()->IsActiveIgnoringParents());
    for (auto& monster : Node::FindComponents<EnemyControlEvent>())
        ADD_FAILURE() << monster->node->name << " lies there";
    EXPECT_GT(Character().gold, before);
    EXPECT_EQ(BossGetGold, Character().gold - before);
    EXPECT_EQ(PlayerGold(), Character().gold);
    DeclineToLeave();
    WaitFor("the village", Home);
    EXPECT_EQ(PlayerGold(), Character().gold);
}

TEST_F(SingleBossTest, WhoLeavesTheQueueAfterHisStartStaysInTheVillage) {
    PlayAs("rich");
    for (std::string script : {"BossRaidGetTimeToStart", "BossRaidStartToMatch"}) {
        UIScreenManager::Instance()->Show("BossBattleReadyPanel");
        Tap("readyButton");
        WaitToSee("startButton");
        constexpr int always = 99;
        servers.game.injectedFaults = {{script, sandbox::Fault::Slow, 200, "", always}};
        Tap("startButton");
        const int& asked = servers.game.asked["BossRaid/" + script];
        WaitFor("a slow answer", [&, before = asked] { return asked > before; });
        Input::Tap("BossBattleReadyPanel/CloseButton");
        WaitFor("the panel to close", [] { return !UIScreenManager::Instance()->IsVisible("BossBattleReadyPanel"); });
        EXPECT_TRUE(Home()) << script;
    }
}

TEST_F(SingleBossTest, WhoHasATeamIsNotInTheQueue) {
    PlayAs("rich");
    UIScreenManager::Instance()->Show("BossBattleReadyPanel");
    Tap("readyButton");
    WaitToSee("cancelButton");
    UIScreenManager::Instance()->Show("BossRaidCreateTeam");
    Tap("BossRaidCreateTeam/Create");
    WaitToSee("BossRaidMatchingPanel");
    WaitFor("the way out of the queue", [] { return !Node::FindActive("cancelButton"); });
    EXPECT_TRUE(Node::FindActive("readyButton"));
}

TEST_F(SingleBossTest, WhoFallsGetsHomeWithoutGold) {
    PlayAs("rich");
    FoundTeam();
    PartyID = "1";
    WaitForFight();
    EXPECT_FALSE(Node::FindActive("partyPopUp")) << "it would lie on the team's list, which names the same people";
    PartyID.clear();
    auto before = Character().gold;
    CurHp = 0;
    WaitToSee("BossFailedPanel");
    EXPECT_EQ(Character().gold, before);
    DeclineToLeave();
    WaitFor("the village", Home);
}

TEST_F(SingleBossTest, WhoFallsBeforeTheOthersReadsWhatHeWaitsForAndSharesTheirWin) {
    PlayAs("rich");
    RoomClient other;
    ScopedFrameHook polls([&] { other.Poll(); });
    other.SetServer(GameSettings::Get("server.rooms"));
    other.SetLocalName("Bramble");
    other.make = [](const std::string& name) { return Node::Create(name); };
    SingleBoss::Go(FinalUsername + "+Bramble");
    WaitForFight();
    other.Connect("0.1");
    WaitFor("the lobby", [&] { return other.GetState() == RoomClient::State::Lobby; });
    other.JoinOrCreate(Here::room, {});
    WaitFor("the room", [&] { return other.GetRoom() != nullptr; });
    int id = other.Instantiate("PlayerFemaleForestBoss", {5, -2})->Get<NetworkView>()->id;
    WaitFor("Bramble", [&] { return RoomClient::Game().FindView(id) != nullptr; });
    auto his = RoomClient::Game().FindView(id)->node->GetInChildren<PlayerController>();
    ScopedFrameHook stands([&] {  // as if his game told so
        his->playerHp = 1;
        his->node->SetTag("Player");
    });
    EnterBossFight();
    EXPECT_FALSE(Node::FindActive("Fallen"));
    PlayerControlEvent::playerControlEvent()->PlayerTakeDamage(1e12, true, "SpiritReaver", "Attack1");
    WaitToSee("Fallen");
    EXPECT_THROW(Input::Tap("Buttons/Attack"), Failure);
    SharedBoss::Boss()->EnemyTakeDamage(1e12, 1, 0);
    WaitToSee("BossClearPanel");
    EXPECT_FALSE(Node::FindActive("Fallen"));
}

TEST_F(SingleBossTest, WhomHisLastBlowCostsTooHasBeatenHim) {
    PlayAs("rich");
    FoundTeam();
    WaitForFight();
    EnterBossFight();
    Loop::Run(60);
    CurHp = 0;  // as if the boss had reflected some of the damage
    SharedBoss::Boss()->EnemyTakeDamage(1e12, 1, 0);
    WaitFor("the end", [] { return Node::FindActive("BossClearPanel") || Node::FindActive("BossFailedPanel"); });
    EXPECT_TRUE(Node::FindActive("BossClearPanel"));
}

TEST_F(SingleBossTest, WhileAFriendsLineIsAwayNobodyIsBeaten) {
    PlayAs("rich");
    SingleBoss::Go(FinalUsername + "+Bramble");
    WaitForFight();
    WaitFor("the start", [] { return GeneratorParent::forestGenerator->entranceComplete; });
    CurHp = 0;
    Loop::Run(60);
    // this player lives again, as if his friend were back
    CurHp = MaxHp;
    Loop::Run(300);
    EXPECT_FALSE(Node::FindActive("BossFailedPanel"));
    CurHp = 0;
    WaitToSee("BossFailedPanel");
}

TEST_F(SingleBossTest, ALightHitOnlyShakesAHeavyOneEndsTheBlow) {
    PlayAs("rich");
    FoundTeam();
    WaitForFight();
    WaitFor("the start", [] { return GeneratorParent::forestGenerator->entranceComplete; });
    auto body = PlayerControlEvent::playerControlEvent();
    auto figure = body->node->Get<SkeletonAnimation>();
    for (const char* blow : {"Attack1", "Skill", "Attack2"}) {
        WaitFor("a blow of one's own", [&] {
            body->controller->controllerScreen->OnAttackClick();
            return figure->AnimationName().starts_with("[Attack]");
        });
        body->PlayerTakeDamage(10, true, "SpiritReaver", blow);
        Loop::Run(3);
        EXPECT_EQ(figure->AnimationName().starts_with("[Attack]"), blow != std::string("Attack2")) << blow;
    }
}

TEST_F(SingleBossTest, CompanionsStrikeWhoeverComesNearTheirPlayer) {
    PlayAs("rich");
    FoundTeam();
    WaitForFight();
    ASSERT_EQ(Pet_ControlEvent::AllOnField().Count(), 4);
    auto hurt = [] {
        auto& all = GeneratorParent::forestGenerator->AllEnemyPool;
        return std::any_of(all.begin(), all.end(), [](auto& root) {
            auto info = root ? root->Child(0)->template Get<EnemyInfo>() : Ref<EnemyInfo>();
            return info && info->tempEnemyHp < info->origEnemyHp;
        });
    };
    float ahead = 0;  // how far a companion has gone ahead of its player
    WaitFor("a blow of theirs", [&] {
        for (auto* one : Pet_ControlEvent::AllOnField())
            if (one->player)
                ahead = std::max(ahead, one->node->Position().x - one->player->node->Parent()->Position().x);
        return hurt();
    });
    EXPECT_LT(ahead, 6) << "they wait behind him";
}

TEST_F(SingleBossTest, AHealerRestsOrNobodyWouldEverFall) {
    PlayAs("traveller");
    FoundTeam();
    WaitForFight();
    auto& all = Pet_ControlEvent::AllOnField();
    auto healer = std::find_if(all.begin(), all.end(), [](auto* one) { return one->kind == PetKind::SupportBuff; });
    ASSERT_NE(healer, all.end());
    Ref<Pet_ControlEvent> her = *healer;
    double begun = 0;
    int casts = 0;
    WaitFor("twelve seconds from the first time on", [&, before = 0.f]() mutable {
        CurHp = .2 * MaxHp;
        casts += her->tempSkillCooldown > before;
        before = her->tempSkillCooldown;
        if (casts && !begun) begun = Time::now;
        return casts && Time::now - begun > 11;
    });
    EXPECT_EQ(casts, 1);
}

TEST_F(SingleBossTest, WithOnlyAHealerWhoStrikesNobodySoonFalls) {
    constexpr int nightQueen = 429;
    auto account = sandbox::SamplePlayers::CreateAccount(servers.store, sandbox::SamplePlayers::DeviceIdOf("rich"));
    auto character = *sandbox::Players::Find(servers.store, *account, account->place);
    auto own = sandbox::Belongings::Of(servers.store, character);
    for (auto& one : own.companions)
        if (one.kind != nightQueen) one.place = one.position = 0;
    own.Save(servers.store, character);
    PlayAs("rich");
    FoundTeam();
    WaitForScene("ForestBoss");
    WaitForWave();
    ASSERT_EQ(Pet_ControlEvent::AllOnField().Count(), 1);
    EXPECT_TRUE(Loop::RunUntil([] { return CurHp < 1; }, 30));
}

namespace {
struct Edge : Component {  // counts how often a blow meets the boss
    int met = 0;
    void OnTriggerEnter(Shape& other) override { met += other.node == SharedBoss::Boss()->node; }
};
FIELDS(Edge, Component)
}  // namespace

TEST_F(SingleBossTest, HoweverHeTremblesABlowMeetsHimOnce) {
    PlayAs("rich");
    FoundTeam();
    WaitForFight();
    EnterBossFight();
    auto him = SharedBoss::Boss()->node->Get<EnemyControlEvent>();
    // the boss only stands there
    him->isStunFragment = true;
    him->stunDuration = 1e6f;
    const Shape::Placed& body = him->node->Get<Shape>()->Now();
    for (float side : {body.low.x, body.high.x}) {
        Ref<Node> blow = Node::Create("Blow");
        blow->SetPosition({side, (body.low.y + body.high.y) / 2, body.a.z});
        blow->Add<Shape>()->radius = .1f;
        auto edge = blow->Add<Edge>();
        Loop::Run(10);
        EXPECT_EQ(edge->met, 1);
        him->Struck({});
        Loop::Run(30);
        EXPECT_EQ(edge->met, 1);
        blow->Destroy();
    }
}

namespace {
struct Friend : Component {  // a player's character in Bramble's game; it notes the calls that it gets
    std::string members;
    void BossInvitePlayer(std::string, std::string all, std::string, std::string, std::string, std::string) {
        members = all;
    }
    int left = 0, declined = 0, gone = 0;
    void BossReleaseMemeber(int) { left++; }
    void BossRaidExileMemeber(std::string) { declined++; }
    void BossRaidPanelResetRPC(std::string) { gone++; }
};
FIELDS(Friend, Component)
PEER_CALLS(Friend, BossInvitePlayer, BossReleaseMemeber, BossRaidExileMemeber, BossRaidPanelResetRPC)
}  // namespace

TEST_F(SingleBossTest, ATeamIsFoundedJoinedAndLeft) {
    PlayAs("rich");
    RoomClient other;
    ScopedFrameHook polls([&] { other.Poll(); });
    other.SetServer(GameSettings::Get("server.rooms"));
    other.SetLocalName("Bramble");
    other.make = sandbox::MakeNetworkNode<Friend>;
    other.Connect("0.1");
    WaitFor("the lobby", [&] { return other.GetState() == RoomClient::State::Lobby; });
    other.JoinOrCreate(RoomClient::Game().GetRoom()->name, {});
    WaitFor("the village's room", [&] { return RaidTeam::FindInRoom("Bramble") && other.FindView(myPhotonView->id); });
    auto hero = other.Instantiate("PlayerFemaleLobby", {})->Get<NetworkView>();
    auto heard = other.FindView(myPhotonView->id)->node->Get<Friend>();

    UIScreenManager::Instance()->Show("BossRaidTeamView");
    Tap("BossRaidTeamView/Apply");
    EXPECT_EQ(Message(), "No teams right now.");
    Tap("DynamicErrorPanel/OkayButton");
    UIScreenManager::Instance()->ForceHide("BossRaidTeamView");
    UIScreenManager::Instance()->Show("BossBattleReadyPanel");
    Tap("readyButton");
    WaitToSee("BossBattleReadyPanel/startButton");
    // Bramble sends the same number as this player has in the room. That can happen if they are in different channels.
    std::string uuid = sandbox::SignIn(servers.store, "Bramble"),
                told = "1001:Bramble:30:1:" + std::to_string(RoomClient::Game().Local().actor) + ":7+";
    const char *alone = "No one else is here. Start alone?", *together = "Everyone is here. Start?";
    for (auto [leaves, words] : {std::pair("0", together), {"1", alone}, {"0", together}}) {
        servers.game.Answer({"POST",
                             "BossRaid/BossRaidReadyToMatch",
                             {{"uuid", uuid}, {"uniqueValue", told}, {"addOrDelete", leaves}}});
        WaitFor(words, [words] { return Node::FindActive("searchLabel")->Get<Text>()->text == words; });
        if (words == together) Tap("BossBattleReadyPanel/startButton");  // yet he does not start alone once they leave
    }
    // as if Bramble left just now
    servers.game.injectedFaults = {{"BossRaidStartToMatch", sandbox::Fault::None, 200, "1@" + FinalUsername}};
    const int& asked = servers.game.asked["BossRaid/BossRaidStartToMatch"];
    WaitFor("two more questions whether to start", [&, before = asked] { return asked == before + 2; });
    EXPECT_TRUE(Home());
    RaidTeam::Found("All, of/us", 0, 0);
    WaitFor("him to hear who goes elsewhere", [&] { return heard->gone == 1; });
    UIScreenManager::Instance()->ForceHide("BossBattleReadyPanel");
    EXPECT_EQ(BossTeamData->TitleName, "All ofus");
    auto tells = [&](const char* what, Values arguments) {
        other.Call(hero, what, RoomTarget::Others, std::move(arguments));
        Loop::Run(30);
    };
    tells("BossinviteSuccess", {std::string("Bramble"), 7, hero->id, 1, 30});
    EXPECT_EQ(teamMembers.Count(), 1) << "nobody has asked him";
    DynamicYesNoConfirmationScreen::Ask("Something else?");
    tells("BossPartyParticipation", {std::string("Bramble")});
    Tap("DynamicYesNoConfirmationPanel/NoButton");
    Loop::Run(5);
    Tap("DynamicYesNoConfirmationPanel/YesButton");  // answers Bramble's question, which had to wait
    WaitFor("the invitation", [&] { return !heard->members.empty(); });
    EXPECT_EQ(RaidTeam::ReadMember(heard->members)->name, FinalUsername);
    auto isTold = [](const std::string& told) {
        return [told] {
            auto words = Node::FindActive("topNotificationPanel/message");
            return words && words->Get<Text>()->text == told;
        };
    };
    tells("BossRaidExileMemeber", {std::string("Bramble")});
    WaitFor("his no", isTold("Bramble has declined."));
    RaidTeam::Invite(*RaidTeam::FindInRoom("Bramble"));
    tells("BossinviteSuccess", {std::string("Somebody else"), 7, hero->id, 1, 30});
    ASSERT_EQ(teamMembers.Count(), 2);
    EXPECT_EQ(teamMembers[1].name, "Bramble") << "whatever he says";
    EXPECT_EQ(RaidTeam::Room(), FinalUsername + "+Bramble");
    tells("BossRaidExileMemeber", {FinalUsername});
    EXPECT_EQ(teamMembers.Count(), 2) << "he does not lead it";
    RaidTeam::Leave();
    WaitFor("him to hear it", [&] { return heard->left == 1; });
    EXPECT_TRUE(teamMembers.empty());
    RaidTeam::Found("Ours", 0, 0);
    RaidTeam::Invite(*RaidTeam::FindInRoom("Bramble"));
    tells("BossPartyParticipation", {std::string("Bramble")});
    EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("DynamicYesNoConfirmationPanel")) << "both want it";
    {
        ScopedValue starts(BossteamState, TeamState::START);
        ScopedValue countsDown(RaidTeam::secondsUntilStart, 3);
        tells("BossinviteSuccess", {std::string("Bramble"), 7, hero->id, 1, 30});
        EXPECT_EQ(teamMembers.Count(), 1) << "his yes comes too late";
    }
    RaidTeam::Leave();
    RaidTeam::Found("Ours", 0, 0);
    DynamicYesNoConfirmationScreen::Ask("Something else?");
    tells("BossPartyParticipation", {std::string("Bramble")});
    RaidTeam::Leave();  // so the player is never asked about Bramble
    Tap("DynamicYesNoConfirmationPanel/NoButton");
    Loop::Run(60);
    RaidTeam::Found("Ours", 0, 0);
    tells("BossPartyParticipation", {std::string("Bramble")});
    Tap("DynamicYesNoConfirmationPanel/YesButton");  // he may ask again at once, as nobody has said no
    RaidTeam::Leave();

    auto join = [&](const std::string& team) {
        other.SetLocalProps({{"TeamState", int(TeamState::TeamMaster)}, {"BossTeamString", team + "/Bramble+30+"}});
        tells("BossInvitePlayer", {std::string("Bramble"), std::string("Bramble,7,1001,1,30"), std::string(),
                                   std::string(), std::string(), std::string()});
        Tap("DynamicYesNoConfirmationPanel/YesButton");
        WaitToSee("BossRaidMatchingPanel");
    };
    std::string village = RoomClient::Game().GetRoom()->name;
    for (bool isHere : {true, false}) {  // Bramble has no team any more, or has left the village
        tells("BossInvitePlayer", {std::string("Bramble"), std::string("Bramble,7,1001,1,30"), std::string(),
                                   std::string(), std::string(), std::string()});
        WaitToSee("DynamicYesNoConfirmationPanel");
        if (!isHere) {
            other.Leave();
            WaitFor("him to leave", [] { return !RaidTeam::FindInRoom("Bramble"); });
        }
        Tap("DynamicYesNoConfirmationPanel/YesButton");
        Tap("DynamicErrorPanel/OkayButton");
        EXPECT_EQ(BossteamState, TeamState::NO);
    }
    other.JoinOrCreate(village, {});
    WaitFor("him to come back", [] { return RaidTeam::FindInRoom("Bramble") != nullptr; });
    hero = other.Instantiate("PlayerFemaleLobby", {})->Get<NetworkView>();
    {
        // In a party he may not join a team, because the party's leader could call him out of the fight.
        ScopedValue inParty(PartyLink::partyState, PartyState::MEMBER);
        other.SetLocalProps({{"TeamState", int(TeamState::TeamMaster)}});
        tells("BossInvitePlayer", {std::string("Bramble"), std::string("Bramble,7,1001,1,30"), std::string(),
                                   std::string(), std::string(), std::string()});
        Tap("DynamicYesNoConfirmationPanel/YesButton");
        EXPECT_EQ(Message(), "Leave your party first.");
        Tap("DynamicErrorPanel/OkayButton");
    }
    // The list of Bramble's team does not name this player. If Bramble starts, the fight's room does not let him in.
    for (TeamState state : {TeamState::TeamMaster, TeamState::START}) {
        join("Ours,Spirit Reaver,1,Bramble");
        other.SetLocalProps({{"TeamState", int(state)}});
        WaitFor("the way out", [] { return BossteamState == TeamState::NO; });
        Tap("OkayButton");
    }
    RaidTeam::Apply(*RaidTeam::FindInRoom("Bramble"));
    // This player has had another team since he asked to join Bramble's, so he is asked again.
    RaidTeam::Found("My own", 0, 0);
    RaidTeam::Leave();
    DynamicYesNoConfirmationScreen::Ask("Something else?");
    tells("BossInvitePlayer", {std::string("Bramble"), std::string("Bramble,7,1001,1,30"), std::string(), std::string(),
                               std::string(), std::string()});
    Tap("DynamicYesNoConfirmationPanel/YesButton");
    Loop::Run(5);
    Tap("DynamicYesNoConfirmationPanel/NoButton");  // answers Bramble's invitation, which had to wait
    heard = other.FindView(myPhotonView->id)->node->Get<Friend>();
    WaitFor("him to hear it", [&] { return heard->declined == 2; });  // the first time was because of the party
    tells("BossInvitePlayer", {std::string("Bramble"), std::string("Bramble,7,1001,1,30"), std::string(), std::string(),
                               std::string(), std::string()});
    Tap("DynamicYesNoConfirmationPanel/NoButton");
    WaitFor("the second no", [&] { return heard->declined == 3; });
    // From now on he is told no without a question to this player, who has declined twice and leads no team.
    tells("BossInvitePlayer", {std::string("Bramble"), std::string("Bramble,7,1001,1,30"), std::string(), std::string(),
                               std::string(), std::string()});
    tells("BossPartyParticipation", {std::string("Bramble")});
    WaitFor("both answers", [&] { return heard->declined == 5; });
    EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("DynamicYesNoConfirmationPanel"));
    RaidTeam::Apply(*RaidTeam::FindInRoom("Bramble"));
    tells("BossRaidExileMemeber", {FinalUsername});
    WaitFor("his no", isTold("The team leader has declined."));
    RaidTeam::Apply(*RaidTeam::FindInRoom("Bramble"));  // this player has asked to join, so Bramble's yes is enough
    other.SetLocalProps({{"TeamState", int(TeamState::TeamMaster)},
                         {"BossTeamString", "Ours,Spirit Reaver,2,Bramble-" + FinalUsername + "/Bramble+30+"}});
    tells("BossInvitePlayer", {std::string("Bramble"), std::string("Bramble,7,1001,1,30"), std::string(), std::string(),
                               std::string(), std::string()});
    EXPECT_EQ(BossteamState, TeamState::Normal);
    WaitToSee("BossRaidMatchingPanel");
    WaitToSee("Row1/Leader");
    other.SetLocalProps({{"TeamState", int(TeamState::Normal)}});
    WaitFor("the crown to go with the lead", [] { return !Node::FindActive("Row1/Leader"); });
    other.SetLocalProps({{"TeamState", int(TeamState::TeamMaster)}});
    WaitToSee("Row1/Leader");
    UIScreenManager::Instance()->AllBack();  // as a tap on the notice that somebody wants to join the party does
    WaitToSee("BossRaidMatchingPanel");
    UIScreenManager::Instance()->AllBack();
    UIScreenManager::Instance()->Show("QuestScreenPanel");
    RoomClient::Game().HoldMessages(true);  // as if this game stood still
    other.SetLocalProps({{"TeamState", int(TeamState::START)}});
    Loop::Run(30);
    other.Leave();
    Loop::Run(30);
    RoomClient::Game().HoldMessages(false);
    WaitForScene("ForestBoss");
    EXPECT_EQ(currentBossRoom, "Bramble+" + FinalUsername);
    const MonsterKind& boss = monsterKinds.back();
    EXPECT_EQ(boss.level, 30) << "Bramble's level";
    EXPECT_NEAR(boss.attackMax - boss.attackMin, .012 * sandbox::LevelCurve::Health(30), 2) << "whoever makes him";
}
