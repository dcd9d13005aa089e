// A stage with two players. The other player's game is only a connection that sends what a game would send. If a test
// does not say otherwise, this game is the room's master.
#include <climits>
#include <random>

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "game/battle/bosses/SharedBoss.h"
#include "game/battle/companions/PetRecord.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/results/StageResult.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Here.h"
#include "game/battle/shots/Launch.h"
#include "game/battle/spawn/CooperativeDungeonSpawnPoint.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/battle/stage/ScrollingScript.h"
#include "game/core/records/DailyDungeonData.h"
#include "game/core/records/PartyState.h"
#include "game/core/records/RoomRecords.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Speed.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/tables/Dungeons.h"
#include "game/flow/Ways.h"
#include "game/flow/older/Connection.h"
#include "game/modes/daily/DailyDungeon.h"
#include "game/modes/raid/RaidPlayers.h"
#include "game/modes/singleboss/SingleBoss.h"
#include "game/modes/temple/CooperativeDungeon.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/multiplayer/pools/PhotonObjectPool.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/modes/Raids.h"
#include "sandbox/rooms/SlowLine_test.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

using namespace Hands;
using namespace GameInformation;

namespace {

// Stands for an object in the other player's game. If the object belongs to this game, it notes what it is sent; if it
// belongs to the other player, it sends `told`.
struct Witness : Component, NetworkedComponent {
    Values state, told;
    void WriteStream(Values& values) override { values = told; }
    bool fallen = false;
    int cleared = -1;
    void ReadStream(StreamReader& reader) override {
        state.clear();
        for (Value next = reader.Next(); next.index(); next = reader.Next()) state.push_back(next);
    }
    void UpdateMonsterDying(int, float) { fallen = true; }
    void PartyStageClear(int stage, int) { cleared = stage; }
    std::string name;  // as this game has told it
    void MonsterName(std::string told, int) { name = told; }
    double hurt = 0;
    void PlayerTakeDamage(double damage, bool, std::string, bool, bool) { hurt += damage; }
};
FIELDS(Witness, Component)
OWNER_CALLS(Witness, MonsterName, UpdateMonsterDying, PartyStageClear)
PEER_CALLS(Witness, PlayerTakeDamage)

}  // namespace

struct StageTogether : Playing {
    RoomClient other;
    int pollOther = 0;
    std::map<int, Ref<NetworkView>> monsters;
    Ref<Witness> character;

    void SetUp() override {
        Playing::SetUp();
        pollOther = Loop::On(Loop::Phase::Receive, [this] { other.Poll(); });
        other.SetServer(GameSettings::Get("server.rooms"));
        other.SetLocalName("Bramble");
        other.make = sandbox::MakeNetworkNode<Witness>;
        other.onInstantiated = [this](NetworkView& view, const std::string& pattern) {
            if (pattern.starts_with("Player"))
                character = view.node->Get<Witness>();
            else if (!view.owner)
                monsters[view.id] = &view;
        };
    }
    void TearDown() override {
        Loop::Off(pollOther);
        Here::room.clear();
        PartyLink::partyState = PartyState::NONE;
        Playing::TearDown();
    }
    void FoundParty(const char* resident = nullptr) {
        if (resident)
            PlayAs(resident);
        else
            Play();
        PartyManager::Instance().EmitCreate("Foxes", 0, 0, "", 5);
        WaitFor("the party", [] { return PartyLink::partyState == PartyState::MASTER; });
    }
    // Lets the room service answer again. The character must then come back into the room alive.
    void ExpectAliveAfterReturn() {
        Loop::Off(poll);
        poll = Loop::On(Loop::Phase::Receive, [this] { servers.Poll(); });
        WaitFor("the character", [] { return bool(PlayerController::playerController()); });
        Loop::Run(60 * 2);  // in three seconds strong companions can win
        EXPECT_GE(CurHp, 1);
        EXPECT_FALSE(PlayerController::playerController()->controllerScreen->isDying);
    }
    static constexpr const char* place = "shared_1";
    // A monster's level, health and other numbers.
    const Values lupin{1, 100., 5., 10., 0., 0, 0, .05f, .5f, .9f, 0, 0, 0};
    static void Stage() {
        StageAvailable = 0;
        Ways::To("Forest", ForestType::FOREST, place);
    }
    static void Daily() {
        DailyDungeonData::Instance().selectDay = 1;
        DailyDungeon::StartFight(place);
    }
    static void Temple() {
        curCooperativeDungeonData = *CooperativeDungeon::FindMission(1);
        PartyLink::room = place;
        CooperativeDungeon::StartFight();
    }
    void Go(void (*goIn)() = Stage) {
        goIn();
        WaitForScene("LoadingScreen");
        WaitForScene(forestType == ForestType::TEMPLE ? "CooperativeForest" : "Forest");
        WaitFor("the party's room", [] { return !Here::Waiting(); });
    }
    // Enters a room whose master is the other player. He has made one monster, which is returned.
    Ref<Witness> Follow(void (*choose)(), Values more = {}) {
        FoundParty();
        Join(other);
        Go(choose);
        WaitFor("the fight", [] { return GeneratorParent::forestGenerator->entranceComplete; });
        Values numbers = lupin;
        numbers.insert(numbers.end(), more.begin(), more.end());
        auto monster = other.InstantiateRoomObject("Lupin", {}, {}, numbers)->Get<Witness>();
        Tell(*monster, 100);
        return monster;
    }
    static void Tell(Witness& monster, double health) {
        monster.told = {GameManager::ObjectToByte(EnemyStat{health}), Vec3{6, 0, 0}, true};
        Loop::Run(20);
    }
    void Enter() {
        FoundParty();
        Go();
        Join(other);
        WaitFor("the character and its monsters", [&] { return character && !monsters.empty(); });
        CurHp = MaxHp = 1e6;
    }
    // Removes this game's monsters, as the room does if it gets another master while they are made. Then the other
    // player leaves, and this game must make them again.
    void RefuseMonsters() {
        auto stand = [] {
            auto& all = GeneratorParent::forestGenerator->AllEnemyPool;
            return std::ranges::any_of(all, [](auto& root) { return bool(root); });
        };
        WaitFor("the other's lead", [&] {
            if (Here::IsRoomMaster()) RoomClient::Game().SetMaster(other.Local().actor);
            return other.IsMaster();
        });
        for (auto& [id, monster] : monsters) other.Destroy(monster->node);
        WaitFor("an empty field", [&] { return !stand(); });
        other.Disconnect();
        EXPECT_TRUE(Loop::RunUntil(stand, 5));
    }
    // What Bramble's game sends about her character.
    static Values CharacterState(float x, const std::string& tile) {
        constexpr float clock = .02f;
        Values state{Vec3{x, 0, 0}, true, 1, 99, 50., 20.f, .1f, 1.f, false, tile, 4};
        Values more{std::string("[Battle] Running"), true, 1.f, false, std::string("Bramble"), clock, 1, false};
        state.insert(state.end(), more.begin(), more.end());
        return state;
    }
    static void Join(RoomClient& client, const std::string& name = place) {
        client.Connect("0.1");
        WaitFor("the lobby", [&] { return client.GetState() == RoomClient::State::Lobby; });
        client.JoinOrCreate(name, {});
        WaitFor("the party's room", [&] { return client.GetRoom() != nullptr; });
    }
};

TEST_F(StageTogether, OverAPhonesLineAGuestsBlowsCountAndBothSeeTheEnd) {
    sandbox::SlowLine line(servers.rooms);
    other.SetServer(line.Address());
    Enter();
    WaitForWave();
    Tap("ForestHUDPanel/Pause");
    DynamicYesNoConfirmationScreen::AskToLeave();
    WaitToSee("DynamicYesNoConfirmationPanel");
    int all = monsterNeedTokill, fallen = 0;
    EXPECT_GT(all, 1);
    for (int i = 0; i < 3000 && monsterNeedTokill > 0; i++) {
        for (auto& [id, monster] : monsters)
            if (monster && !monster->node->Get<Witness>()->fallen && i % 20 == 0)
                other.Call(monster, "EnemyTakeDamage", RoomTarget::Master, {1e7, 2, 0, id});
        Loop::Step();
        for (auto& [id, monster] : monsters)
            fallen += monster && std::exchange(monster->node->Get<Witness>()->fallen, false);
    }
    EXPECT_EQ(monsterNeedTokill, 0);
    EXPECT_GE(fallen, all);
    WaitFor("the other's game to hear of the clear", [&] { return character->cleared == StageAvailable; });
    EXPECT_TRUE(GeneratorParent::forestGenerator->isIncreaseExp);
    EXPECT_EQ(GeneratorParent::forestGenerator->StageNameLabel->text, "") << "it would lie behind the results' own";
    for (const char* panel : {"PausePanel", "DynamicYesNoConfirmationPanel"})
        EXPECT_FALSE(UIScreenManager::Instance()->IsVisible(panel)) << "it would lie under the results";
    other.Disconnect();
    WaitFor("the loss", [&] { return other.GetState() == RoomClient::State::Disconnected; });
    character = {};
    Join(other);
    WaitFor("whoever was away to hear of it, too", [&] { return character && character->cleared == StageAvailable; });
}

TEST_F(StageTogether, WhoStillLoadsAsTheOthersWinAndGoOnHasWonToo) {
    FoundParty();
    Join(other);
    Ref<Node> hero = other.Instantiate("PlayerFemaleForest", {});
    hero->KeepAcrossScenes();
    other.Call(hero->Get<NetworkView>(), "PartyStageClear", RoomTarget::OthersBuffered, {0, 20});
    Go();
    WaitFor("their word", [] { return monsterNeedTokill == 0; });
    Ways::To("Lobby");
    WaitForVillage();
    EXPECT_EQ(servers.game.asked["Generate_Items/DropSystem/renew_DropZone"], 1);
}

TEST_F(StageTogether, BehindThePauseButtonTheCharacterFightsOn) {
    Enter();
    WaitForWave();
    Tap("autoPlayOnButton");
    Tap("ForestHUDPanel/Pause");
    WaitToSee("PausePanel");
    Loop::Run(60);  // until a blow that had begun is over
    auto strikes = [] {
        return PlayerControlEvent::playerBehaviourEvent == PlayerControlEvent::PlayerBehaviourEvent::Attack;
    };
    EXPECT_TRUE(Loop::RunUntil(strikes, 10));
    auto& stage = *GeneratorParent::forestGenerator;
    auto banners = [&] { return std::ranges::count_if(stage.criticalHitCanvas->Children(), &Node::Active); };
    auto before = banners();
    stage.CriticalAnimation();
    EXPECT_EQ(banners(), before) << "it would lie over the question whether to leave";
    SetisAutoPlay(false);
}

TEST_F(StageTogether, WhoComesSecondBringsTheWholeTeam) {
    FoundParty();
    Join(other);
    auto& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
    auto equipped = [](auto& slot) {
        return slot.petEquipmentSlotStatus == PetEquipmentSlotData::SlotStatus::EQUIPPED;
    };
    auto own = std::count_if(team.begin(), team.end(), equipped);
    ASSERT_GT(own, 0);
    for (int slot = 0; slot < 4; slot++)
        other
            .Instantiate(team[0].petItemData->petName + "ForestParty", {}, {},
                         PetRecord::Of(*team[0].petItemData, slot, {}))
            ->KeepAcrossScenes();
    Go();
    auto count = [](bool mine) {
        auto& all = Pet_ControlEvent::AllOnField();
        return std::count_if(all.begin(), all.end(), [=](auto* one) { return one->isMyCompanion == mine; });
    };
    WaitFor("both teams", [&] { return count(true) == own && count(false) == 4; });
}

TEST_F(StageTogether, InTheDaysDungeonAGuestsCompanionsComeBackWithEachWave) {
    FoundParty("rich");
    Join(other);
    Go(Daily);
    auto own = [] { return List<Pet_ControlEvent*>(Pet_ControlEvent::AllOnField()); };
    WaitFor("the fight", [] { return GeneratorParent::forestGenerator->entranceComplete; });
    EXPECT_EQ(own().Count(), 4);
    for (auto* one : own()) one->PetTakeDamage({}, 1e12, "", "");
    WaitFor("their fall", [&] { return own().empty(); });
    auto hero = other.Instantiate("PlayerFemaleForest", {})->Get<NetworkView>();
    for (int wave = 0; wave < 2; wave++) other.Call(hero, "UpdatewavePositionCount", RoomTarget::OthersBuffered, {});
    WaitFor("their return", [&] { return !own().empty(); });
    Loop::Run(30);
    EXPECT_EQ(own().Count(), 4);
    RoomClient::Game().Disconnect();
    WaitFor("the loss", [] { return Here::Waiting(); });
    WaitFor("the character", [] { return bool(PlayerController::playerController()); });
    Loop::Run(60);
    EXPECT_EQ(own().Count(), 4) << "what was told before is heard once more";
}

TEST_F(StageTogether, InTheDaysDungeonAGuestSeesEachMonsterAtItsPlaceFromTheStart) {
    FoundParty();
    Go(Daily);
    Join(other);
    WaitFor("the monster", [&] { return !monsters.empty(); });
    Ref<Node> monster = monsters.begin()->second->node;
    EXPECT_NEAR(monster->Position().x, 25, 1);
    WaitFor("its name", [&] { return !monster->Get<Witness>()->name.empty(); });
    EXPECT_EQ(monster->Get<Witness>()->name, "Gd" + monster->name + "(Clone)");
}

TEST_F(StageTogether, ALineThatGoesBeforeTheCharacterComesCostsNoCompanion) {
    PlayAs("rich");
    Here::room = "shared_1";
    PartyManager::Instance().EmitCreate("Foxes", 0, 0, "", 5);
    WaitFor("the party", [] { return PartyLink::partyState == PartyState::MASTER; });
    Stage();
    RoomClient::Game().Disconnect();
    Scenes::Load("LoadingScreen");
    WaitFor("the stage's first frames",
            [] { return GeneratorParent::forestGenerator && RoomClient::Game().IsConnected(); });
    ASSERT_FALSE(PlayerController::playerController());
    RoomClient::Game().Disconnect();
    WaitFor("the character", [] { return bool(PlayerController::playerController()); });
    Loop::Run(10);
    EXPECT_EQ(Pet_ControlEvent::AllOnField().Count(), 4);
    EXPECT_NE(PlayerController::playerController()->parent->Position().x, 0);
}

TEST_F(StageTogether, WhomTheTemplesBossCallsStandsWhereHerGameTells) {
    Follow(Temple, {2, 0, .3f, .3f, .3f, 0.f, 0.f, 0.f});
    // With a health of -1, the ant is killed at once, but the player must still see it burst.
    for (double health : {2500, -1}) {
        auto ant = other.InstantiateRoomObject("AntSummon", {9, 0, 0}, {}, {25, 2500., 0, 0, 55, 1, 2})->Get<Witness>();
        Loop::Run(10);
        Ref<Node> copy = RoomClient::Game().FindView(ant->node->Get<NetworkView>()->id)->node;
        EXPECT_EQ(copy->Position(), (Vec3{9, 0, 0})) << "who has called it may be gone already";
        EXPECT_FALSE(copy->Find("EntranceAnimation(Clone)")) << "where she calls it there is no light";
        Tell(*ant, health);
        EXPECT_TRUE(copy->Active());
        EXPECT_EQ(copy->Position(), (Vec3{6, 0, 0}));
        EXPECT_EQ(copy->LocalScale(), (Vec3{1, 1, 1}));
    }
    other.Disconnect();
    auto isGone = [] {
        return std::ranges::none_of(Node::FindComponents<EnemyInfo>(), [](auto& one) { return one->Dead(); });
    };
    EXPECT_TRUE(Loop::RunUntil(isGone, 10)) << "whoever leads now takes the struck one away";
}

TEST_F(StageTogether, MonstersAndTheirShotsMeetAFriendsCompanion) {
    FoundParty();
    Go(Temple);
    Join(other);
    WaitForWave();
    auto& stage = *GeneratorParent::forestGenerator;
    auto area = stage.spawnPoints.back();
    Vec3 at = area->node->Position();
    auto& item = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray[0].petItemData;
    int id =
        other.Instantiate(item->petName + "ForestParty", at, {}, PetRecord::Of(*item, 0, at))->Get<NetworkView>()->id;
    WaitFor("the companion", [&] { return RoomClient::Game().FindView(id) != nullptr; });
    Ref<Node> companion = RoomClient::Game().FindView(id)->node;
    WaitFor("the monsters to see it", [&] { return area->closePlayerList.Contains(companion); });
    auto monster = stage.AllEnemyPool.back()->Child(0)->Get<EnemyControlEvent>();
    monster->Root()->SetPosition({at.x + 4, at.y, at.z});
    monster->enemy->flipX = false;
    Ref<Node> shot = Shots::Launch(*monster, "Attack1", {}, {.from = {at.x + 4, at.y + 1, at.z}, .reach = 20});
    WaitFor("the end of the shot", [&] { return !shot->Active(); });
    EXPECT_NEAR(shot->Position().x, at.x, 2) << "behind it one is safe";
}

TEST_F(StageTogether, WhoComesToLeadAnEmptyTempleFillsAllItsRooms) {
    FoundParty();
    Join(other);
    Go(Temple);
    auto& stage = *GeneratorParent::forestGenerator;
    WaitFor("the start", [&] { return stage.entranceComplete; });
    ASSERT_TRUE(stage.AllEnemyPool.empty());
    other.Disconnect();  // the room's master leaves while he is still loading
    WaitForWave();
    Loop::Run(10);
    EXPECT_EQ(stage.AllEnemyPool.Count(), monsterNeedTokill);
}

TEST_F(StageTogether, WhoseMonstersAreRefusedFillsTheTempleAnew) {
    FoundParty();
    Go(Temple);
    Join(other);
    WaitFor("all rooms' monsters", [&] { return int(monsters.size()) == monsterNeedTokill; });
    RefuseMonsters();
    Loop::Run(10);
    EXPECT_EQ(GeneratorParent::forestGenerator->AllEnemyPool.Count(), monsterNeedTokill);
}

// The room gets another master in the very frame in which a wave is made, and he leaves without a fight.
TEST_F(StageTogether, NoWaveIsLostWithTheLead) {
    Enter();
    WaitForWave();
    auto& stage = *GeneratorParent::forestGenerator;
    int all = monsterNeedTokill, rest = all - stage.AllEnemyPool.Count();
    bool isGiven = false;
    ScopedFrameHook give([&] {
        if (monsterNeedTokill == rest && !std::exchange(isGiven, true))
            RoomClient::Game().SetMaster(other.Local().actor);
    });
    for (int i = 0; i < 6000 && !stage.isIncreaseExp; i++) {
        for (auto& root : List<Ref<Node>>(stage.AllEnemyPool))
            if (root && i % 20 == 0) root->Child(0)->Get<EnemyInfo>()->EnemyTakeDamage(1e7, 2, 0);
        if (other.IsMaster()) other.Disconnect();
        Loop::Step();
    }
    EXPECT_TRUE(isGiven && stage.isIncreaseExp);
    EXPECT_EQ(stage.DieMonsterViewId.Count(), all);
}

// One blow has killed the whole wave, and the room's master has left before he counted the monsters.
TEST_F(StageTogether, AWaveThatHasFallenUncountedIsNotFoughtAgain) {
    Enter();
    WaitForWave();
    auto& stage = *GeneratorParent::forestGenerator;
    int all = monsterNeedTokill, wave = stage.m_wavePositionCount;
    WaitFor("the whole wave", [&] { return int(monsters.size()) == stage.AllEnemyPool.Count(); });
    WaitFor("the other's lead", [&] {
        if (Here::IsRoomMaster()) RoomClient::Game().SetMaster(other.Local().actor);
        return other.IsMaster() && !Here::IsRoomMaster();
    });
    for (auto& [id, monster] : monsters) other.Call(monster, "UpdateMonsterDying", RoomTarget::Others, {id, 1.f});
    WaitFor("their fall", [&] { return stage.AllEnemyPool.empty(); });
    Loop::Run(90);
    other.Disconnect();
    WaitForWave();
    EXPECT_EQ(stage.m_wavePositionCount, wave + 1);
    for (int i = 0; i < 3000 && !stage.isIncreaseExp; i++) {
        for (auto& root : List<Ref<Node>>(stage.AllEnemyPool))
            if (root && i % 20 == 0) root->Child(0)->Get<EnemyInfo>()->EnemyTakeDamage(1e7, 2, 0);
        Loop::Step();
    }
    EXPECT_TRUE(stage.isIncreaseExp);
    EXPECT_EQ(stage.DieMonsterViewId.Count(), all);
}

TEST_F(StageTogether, AWaveThatComesWithTheLeadIsTheOnlyOne) {
    FoundParty();
    Join(other);
    Go();
    auto& stage = *GeneratorParent::forestGenerator;
    WaitFor("the fight", [&] { return stage.entranceComplete; });
    for (int i = 0; i < 2; i++) other.InstantiateRoomObject("Lupin", {}, {}, lupin);
    other.SetMaster(RoomClient::Game().Local().actor);
    WaitFor("the lead", [] { return Here::IsRoomMaster(); });
    Loop::Run(30);
    EXPECT_EQ(stage.AllEnemyPool.Count(), 2);
    for (auto& root : stage.AllEnemyPool)
        EXPECT_NEAR(root->Position().x, PlayerController::playerController()->parent->Position().x, 15);
}

TEST_F(StageTogether, MonstersAlsoComeInAGapOfTheLineOfWhoFightsAlone) {
    sandbox::SlowLine line(servers.rooms);
    FoundParty("traveller");
    RoomClient::Game().SetServer(line.Address());  // used from the next connection on
    UIScreenManager::Instance()->AllBack();
    Tap("Adventure");
    WaitForScene("WorldMap");
    Tap("Stage0");
    Tap("WorldMapStartPanel/startObject");
    WaitFor("the stage's room", [] { return !Here::IsSolo() && !Here::Waiting(); });
    line.isCut[line.Game] = line.isCut[line.Service] = true;
    WaitForWave();
    WaitFor("the gap", [] { return RoomClient::Game().IsSilent(); });
    Loop::Run(2);
    EXPECT_FALSE(Node::FindActive("lineSign")) << "nothing is held up";
    int monsters = GeneratorParent::forestGenerator->AllEnemyPool.Count();
    line.isCut[line.Game] = line.isCut[line.Service] = false;
    Loop::Run(120);
    EXPECT_EQ(GeneratorParent::forestGenerator->AllEnemyPool.Count(), monsters);
}

TEST_F(StageTogether, MonstersStandBeforeWhoComesAsTheirMastersLineGoes) {
    sandbox::SlowLine line(servers.rooms);
    other.SetServer(line.Address());
    FoundParty();
    Join(other);
    other.InstantiateRoomObject("Lupin", {}, {}, lupin)->KeepAcrossScenes();
    Go();
    line.isCut[line.Game] = line.isCut[line.Service] = true;
    WaitFor("the lead", Here::IsRoomMaster);
    Loop::Run(30);
    auto& monsters = GeneratorParent::forestGenerator->AllEnemyPool;
    ASSERT_EQ(monsters.Count(), 1);
    EXPECT_NEAR(monsters[0]->Position().x, PlayerController::playerController()->parent->Position().x, 15);
}

// The room's master has seen the last monster of the temple's first room fall, and has left.
TEST_F(StageTogether, TheTemplesWayOpensThoughWhoLedIsGone) {
    auto monster = Follow(Temple, {0, 0, 0.f, 0.f, 0.f, 0.f, 0.f, 0.f});
    auto& room = *GeneratorParent::forestGenerator->spawnPoints[0];
    ASSERT_TRUE(room.limitedArea->IsActiveIgnoringParents());
    auto view = monster->node->Get<NetworkView>();
    other.Call(view, "UpdateMonsterDying", RoomTarget::Others, {view->id, 1.f});
    other.SetRoomProps({{"NeedToKill", 14}});
    WaitFor("the count", [] { return FindProp(RoomClient::Game().GetRoom()->props, "NeedToKill") != nullptr; });
    other.Disconnect();
    WaitFor("the lead", [] { return Here::IsRoomMaster(); });
    Loop::Run(10);
    EXPECT_EQ(monsterNeedTokill, 14);
    EXPECT_FALSE(room.limitedArea->IsActiveIgnoringParents());
}

TEST_F(StageTogether, AtTheTemplesEndTheLastMonsterStaysDownForAGuest) {
    auto monster = Follow(Temple, {0, 0, 0.f, 0.f, 0.f, 0.f, 0.f, 0.f});
    auto view = monster->node->Get<NetworkView>();
    other.Call(view, "UpdateMonsterDying", RoomTarget::Others, {view->id, 1.f});
    Ref<SkeletonAnimation> figure =
        GeneratorParent::forestGenerator->AllEnemyPool.at(0)->Child(0)->Get<SkeletonAnimation>();
    WaitFor("its fall", [&] { return figure->IsPlaying("Dying"); });
    monsterNeedTokill = 0;
    WaitFor("the end", [] { return GeneratorParent::forestGenerator->isIncreaseExp; });
    EXPECT_TRUE(figure->IsPlaying("Dying"));
}

TEST_F(StageTogether, AtTheDailyDungeonsEndTheLastMonsterStaysDownForAGuest) {
    auto monster = Follow(Daily);
    Values fallen{GameManager::ObjectToByte(EnemyStat{-1}), Vec3{6, 0, 0}, true, 0.f, 2.f, 0.f, 0.f, 0.f};
    Values motion{std::string("FirstLayer1_2"), std::string("Dying"), 1.f, false};
    fallen.insert(fallen.end(), motion.begin(), motion.end());
    monster->told = fallen;
    Ref<SkeletonAnimation> figure =
        GeneratorParent::forestGenerator->AllEnemyPool.at(0)->Child(0)->Get<SkeletonAnimation>();
    WaitFor("its fall", [&] { return figure->IsPlaying("Dying"); });
    monster->told.clear();
    GeneratorParent::forestGenerator->StopMonsters();
    EXPECT_TRUE(figure->IsPlaying("Dying"));
}

TEST_F(StageTogether, ATempleThatBreaksOffInItsCountdownHoldsNoRaidsBoss) {
    PlayAs("rich");
    Here::room = "shared_1";
    PartyManager::Instance().EmitCreate("Foxes", 0, 0, "", 5);
    WaitFor("the party", [] { return PartyLink::partyState == PartyState::MASTER; });
    Go(Temple);
    ASSERT_TRUE(GeneratorParent::forestGenerator->IsWaitingToStart());
    PartyLink::EmitLeaveParty();
    Node::Create("Silence")->Add<ErrorTimer>()->TimeOut();  // as when the servers do not answer
    WaitForVillage();
    Tap("showHUDToggle");
    Tap("Tower");
    WaitForScene("BattleTower");
    WaitFor("the boss", [] { return SharedBoss::Boss() && GeneratorParent::forestGenerator->entranceComplete; });
    CurHp = MaxHp = 1e9;
    auto boss = SharedBoss::Boss()->node->Get<SkeletonAnimation>();
    EXPECT_TRUE(Loop::RunUntil([&] { return !boss->IsPlaying("Idle"); }, 20));
}

TEST_F(StageTogether, TheTemplesTimeRunsWhileItsLeadersPhoneSleeps) {
    constexpr int asleep = 40, countdown = 10;
    FoundParty();
    Go(Temple);
    auto& stage = *GeneratorParent::forestGenerator;
    double limit = curCooperativeDungeonData.limitedTime.TotalSeconds();
    for (int slept : {asleep - countdown, 2 * asleep - countdown}) {  // first in the countdown, then in the fight
        EXPECT_EQ(stage.IsWaitingToStart(), slept < asleep);
        Time::scale = 0;
        Loop::Step(asleep);
        Time::scale = 1;
        Loop::Run(2);
        auto shown = Split(stage.StageNameLabel->text, ':');  // hours, minutes, seconds, hundredths
        ASSERT_EQ(shown.Count(), 4);
        EXPECT_NEAR(ToIntOr0(shown[1]) * 60 + ToIntOr0(shown[2]), limit - slept, 5);
    }
}

TEST_F(StageTogether, TheLeadersClocksAreFoundBehindWhatHisMapMarks) {
    Follow(Temple, {2, 0, .3f, .3f, .3f, 0.f, 0.f, 0.f});
    partyMasterName = "Bramble";
    Values state = CharacterState(3, "FirstLayer1_1");
    state[2] = int(PartyState::MASTER);
    constexpr int monstersLeft = 9, fallen = 0, spawned = 9, players = 0, wave = 1, marks = 2;
    for (Value more : Values{monstersLeft, fallen, spawned, players, true, wave, wave, marks}) state.push_back(more);
    for (int i = 0; i < marks; i++) {
        state.push_back(Vec3{6, 0, 2100});
        state.push_back(Quat());
    }
    constexpr double secondsUntilEnd = 100, secondsUntilStart = 0;
    for (double clock : {secondsUntilEnd, secondsUntilStart}) state.push_back(clock);
    other.Instantiate("PlayerFemaleForest", {})->Get<Witness>()->told = state;
    Loop::Run(30);
    EXPECT_EQ(GeneratorParent::forestGenerator->StageNameLabel->text.substr(0, 6), "00:01:");
}

// The former master of the room has left at the moment of a kill, so this game waits for one monster too many.
TEST_F(StageTogether, AKillThatNobodyHasCountedKeepsNoStageOpen) {
    Enter();
    monsterNeedTokill++;
    for (int i = 0; i < 3000 && monsterNeedTokill > 0; i++) {
        for (auto& root : List<Ref<Node>>(GeneratorParent::forestGenerator->AllEnemyPool))
            if (root && i % 20 == 0) root->Child(0)->Get<EnemyInfo>()->EnemyTakeDamage(1e7, 2, 0);
        Loop::Step();
    }
    EXPECT_EQ(monsterNeedTokill, 0);
}

// Another player's game sends values of the right types, but without any sense: this game must play on.
TEST_F(StageTogether, NonsenseFromAnotherGameHarmsNobody) {
    Enter();
    struct Call {
        // `types` has one letter for each argument: i int, d double, f float, b bool, s text, v position, l list.
        const char *name, *types;
    };
    static constexpr Call onMonsters[] = {{"EnemyEffect", "ii"},
                                          {"EnemyBounce", "sbiisib"},
                                          {"EnemyHitAnim", "ssfsiisi"},
                                          {"DodgeDamage", "i"},
                                          {"InstantiateDamageText", "dsi"},
                                          {"HitEffects1", "fi"},
                                          {"InstantiateSkillHitEffect", "sbii"},
                                          {"InstantiatePetHitEffect", "sfi"},
                                          {"TempPetSubtractDefToEnemy", "l"},
                                          {"TempPetSubtractDefToEnemyDuration", "l"}};
    static constexpr Call onPlayers[] = {{"PlayerSetEquipment", "sii"},
                                         {"PlayerResetPosition", "vi"},
                                         {"PlayerInstantiateFreeze", "i"},
                                         {"PlayerLocalScale", "vi"},
                                         {"IsJumping", "bibii"},
                                         {"PlayerRevive", "si"},
                                         {"PlayerInstantiateSkillEffect", "sbi"},
                                         {"PlayerInstantiateHitEffect", "si"},
                                         {"PlayerInstantiateDamageText", "isd"},
                                         {"PlayerDyingAnimation", "bi"},
                                         {"PlayerAnim", "bsfsii"},
                                         {"FindAllEnemySeenInCameraWhenAttack", ""},
                                         {"PlayerPlaySFX", "s"},
                                         {"SetStun", "fi"},
                                         {"PartyCountDownTextRPC", "i"},
                                         {"UpdatewavePositionCount", ""},
                                         {"PartyStageClear", "ii"},
                                         {"PartyStageClearCheck", "i"},
                                         {"TempleWallActive", "ib"}};
    static constexpr Call onCompanions[] = {{"ShowType", "si"},
                                            {"PetAnim", "bsi"},
                                            {"PetStun", "bi"},
                                            {"InstantiateBullet", "siibfi"},
                                            {"ChangeForegroundHp", "fbi"},
                                            {"HitEffectsDelay", "ii"},
                                            {"InstantiateFreeze", "i"},
                                            {"InstantiateDamageText", "di"},
                                            {"PetPlaySFX", "s"}};
    auto& own = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray[0].petItemData;
    auto hero = other.Instantiate("PlayerFemaleForest", {})->Get<NetworkView>();
    auto companion = other.Instantiate(own->petName + "ForestParty", {}, {}, PetRecord::Of(*own, 0, {}));
    Loop::Run(30);
    std::mt19937 dice(7);
    auto one = [&]<class T>(std::initializer_list<T> of) { return Value(of.begin()[dice() % of.size()]); };
    auto draw = [&](char type) -> Value {
        switch (type) {
            case 'i':
                return one({0, 1, 2, 3, -1, 100, hero->id, monsters.begin()->first, INT_MAX, INT_MIN});
            case 'd':
                return one({0., -1., 1e300, -1e300, 5.});
            case 'f':
                return one({0.f, -1.f, 1e38f, -1e38f, .5f, 1000.f});
            case 'b':
                return one({true, false});
            case 'v':
                return one({Vec3{}, Vec3{9e4f, -9e4f, 0}, Vec3{-1, 1, 1}});
            case 'l':
                return one({std::vector<float>{}, std::vector<float>{1e38f, -1, 0, 2}, std::vector<float>(900, 1)});
            default:
                return one({std::string(), std::string("Skill"), std::string("[Battle] Dying"), std::string("Bash"),
                            std::string(",,,,,,,,,,,,,,"), std::string(2000, 'x')});
        }
    };
    auto storm = [&](Ref<NetworkView> view, std::span<const Call> calls) {
        for (auto& [name, types] : calls) {
            Values arguments;
            for (const char* type = types; *type; type++) arguments.push_back(draw(*type));
            other.Call(view, name, RoomTarget::Others, arguments);
        }
    };
    // The other player's game also claims to lead the party.
    hero->node->Get<Witness>()->told = {Vec3{}, true, 2, 99, 50., 20.f, .1f, 3.f, !isAutoRepeat};
    float speed = TimeScaleRate();
    bool repeats = isAutoRepeat;
    double health = CurHp;
    int left = monsterNeedTokill, wave = GeneratorParent::forestGenerator->m_wavePositionCount;
    for (int round = 0; round < 60; round++) {
        for (auto& [id, monster] : monsters) storm(monster, onMonsters);
        storm(hero, onPlayers);
        storm(companion->Get<NetworkView>(), onCompanions);
        CurHp = health;
        Loop::Run(3);
    }
    EXPECT_EQ(TimeScaleRate(), speed);
    EXPECT_EQ(isAutoRepeat, repeats);
    EXPECT_EQ(monsterNeedTokill, left);
    EXPECT_EQ(GeneratorParent::forestGenerator->m_wavePositionCount, wave);
    auto fine = [](Vec3 at) { return std::abs(at.x) < 1000 && std::abs(at.y) < 1000; };
    EXPECT_TRUE(fine(PlayerController::playerController()->parent->Position()));
    for (auto& root : GeneratorParent::forestGenerator->AllEnemyPool) EXPECT_TRUE(fine(root->Position()));
    EXPECT_LT(errors.Count(), 400) << errors[0];
    errors.clear();
}

TEST_F(StageTogether, AnothersSkillIsNotTakenForTheOwn) {
    Enter();
    ControllerScreen& buttons = *PlayerController::playerController()->controllerScreen;
    buttons.instantiateSkillEffect("Madness", true, PlayerController::playerController()->parent);
    Ref<Node> own = buttons.skillEffectsSpawned;
    auto hero = other.Instantiate("PlayerFemaleForest", {})->Get<NetworkView>();
    other.Call(hero, "PlayerInstantiateSkillEffect", RoomTarget::Others, {std::string("Bash"), true, hero->id});
    WaitFor("the other's skill", [] { return bool(Node::FindActive("Bash Skill(Clone)")); });
    EXPECT_EQ(buttons.skillEffectsSpawned, own) << "a fall ends the own one";
}

TEST_F(StageTogether, RivalsInARaidStrikeEachOther) {
    Enter();
    SceneName = "BossRaid";
    forestType = ForestType::BOSSRAID;
    bossRaidPVPType = pvpType::AllPlayer;
    auto player = PlayerController::playerController();
    auto& rival = *other.Instantiate("PlayerFemaleBossRaid", {})->Get<Witness>();
    Vec3 at = player->parent->Position(), beside{at.x + 2, at.y, at.y};
    player->parent->SetPosition({at.x, at.y, at.y});
    rival.told = {beside, true,
                  99,     5000.,
                  20.f,   player->LayerName,
                  4,      std::string("[Battle] Idle1"),
                  true,   1.f,
                  false,  std::string("Bramble"),
                  1.f};
    auto& item = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray[0].petItemData;
    auto his =
        other.Instantiate(item->petName + "ForestParty", {}, {}, PetRecord::Of(*item, 0, {}))->Get<NetworkView>();
    Loop::Run(60);
    auto companion = RoomClient::Game().FindView(his->id)->node->Get<Pet_ControlEvent>();
    EXPECT_EQ(companion->side, -other.Local().actor) << "his companions are on his side";
    player->ChangeFlipX(true);
    player->BeginAttack();
    player->AttackPressGround();
    WaitFor("the blow to be felt", [&] { return rival.hurt > 0; });
    SceneName = "Forest";
    forestType = ForestType::FOREST;
    bossRaidPVPType = pvpType::Impossible;
}

TEST_F(StageTogether, TheTowersBossComesForAll) {
    PlayAs("rich");
    Tap("showHUDToggle");
    Tap("Tower");
    WaitForScene("BattleTower");
    WaitFor("the boss", [] { return bool(SharedBoss::Boss()); });
    Join(other, Here::room);
    WaitFor("the boss in the other's game", [&] { return !monsters.empty(); });
    RefuseMonsters();
}

TEST_F(StageTogether, SpiritReaverComesAfterHisGuardsWhoeverLeads) {
    Play();
    SingleBoss::Go(FinalUsername + "+Bramble");
    WaitForScene("ForestBoss");
    WaitFor("the room", [] { return !Here::Waiting(); });
    Join(other, Here::room);
    WaitFor("his guards", [&] { return monsters.size() == 4; });
    CurHp = MaxHp = 1e9;
    RefuseMonsters();
    EXPECT_FALSE(SharedBoss::Boss());
    EXPECT_EQ(GeneratorParent::forestGenerator->AllEnemyPool.Count(), 4);
}

TEST_F(StageTogether, ARaidsBossWaitsAsHeWasLeftAndFallsToAll) {
    PlayAs("rich");
    auto enter = [] {
        Tap("showHUDToggle");
        Tap("Boss raid");
        WaitFor("the gates", [] {
            auto name = Node::FindActive("Gate1/bossName");
            return name && !name->Get<Text>()->text.empty();
        });
        Tap("Gate1/button");
        WaitForScene("BossRaid");
        WaitFor("the fight", [] { return SharedBoss::Boss() && GeneratorParent::forestGenerator->entranceComplete; });
        CurHp = MaxHp = 1e9;
    };
    auto strike = [](double damage) {
        WaitFor("the boss to feel it", [] { return !SharedBoss::Boss()->IsSkillPlay; });
        SharedBoss::Boss()->EnemyTakeDamage(damage, 1, 0);
    };
    enter();
    double whole = SharedBoss::Boss()->tempEnemyHp;
    strike(whole * .3);
    LeaveStage::Now();
    WaitForScene("Lobby");
    WaitFor("the village", [] { return Node::FindTagged("Player") && !Node::FindActive("LoadingWindowPanel"); });

    enter();
    EXPECT_NEAR(SharedBoss::Boss()->tempEnemyHp / whole, .7, .001);
    Join(other, Here::room);
    WaitFor("the boss in the other's game", [&] { return !monsters.empty(); });
    auto& [id, seen] = *monsters.begin();
    WaitFor("the other's blow", [&] {
        if (SharedBoss::Boss()->tempEnemyHp / whole > .6)
            other.Call(seen, "EnemyTakeDamage", RoomTarget::Master, {whole * .2, 1, 0, id});
        Loop::Run(30);
        return SharedBoss::Boss()->tempEnemyHp / whole < .6;
    });
    double shares = 0;
    for (auto& row : DamageGraphData) shares += row.totaldamage;
    EXPECT_EQ(DamageGraphData.Count(), 2);
    EXPECT_NEAR((shares + SharedBoss::Boss()->tempEnemyHp) / whole, 1, .001);

    auto before = Character().gold;
    strike(whole);
    for (int blow = 0; blow < 4; blow++)  // struck before the other game knew that the boss is dead
        other.Call(seen, "EnemyTakeDamage", RoomTarget::Master, {whole * .2, 1, 0, id});
    WaitToSee("personalButton");
    auto raid = servers.store.Get<sandbox::RaidRoom>(joinBossRoom);
    for (auto& place : raid->places) EXPECT_NEAR(place.deal / whole, .8, .001) << place.name;
    EXPECT_GT(raid->places[0].deal, raid->places[1].deal) << "late blows win no golden box";
    EXPECT_GT(Character().gold, before);
    Tap("BossRaidRankingPanel/CloseButton");
    WaitForScene("Lobby");
}

// The object of a character that has left is used again for the next player: it must stand, walk and be chased like the
// first one.
TEST_F(StageTogether, APlayersCopyWalksAndIsLetGoOfInEachOfItsLives) {
    Enter();
    RoomClient::Game().SetPool(std::make_shared<PhotonObjectPool>());
    Ref<Node> copy;
    for (int life = 0; life < 2; life++) {
        SCOPED_TRACE(life);
        Ref<Node> hero = other.Instantiate("PlayerFemaleForest", {});
        auto& teller = *hero->Get<Witness>();
        float x = 3;
        std::string tile = "FirstLayer1_1";
        auto live = [&](int frames) {
            teller.told = CharacterState(x, tile);
            Loop::Run(frames);
        };
        live(120);
        Ref<Node> seen = RoomClient::Game().FindView(hero->Get<NetworkView>()->id)->node;
        if (life) EXPECT_EQ(seen, copy) << "it is used again";
        copy = seen;
        auto figure = copy->Child(0)->Get<SkeletonAnimation>();
        EXPECT_EQ(copy->LocalPosition().x, 3);
        EXPECT_TRUE(figure->IsPlaying("[Battle] Running"));
        auto chased = [&] {
            auto all = BattleField::Of(Combatant::Character);
            return std::any_of(all.begin(), all.end(), [&](auto& one) { return one.root == copy; });
        };
        EXPECT_TRUE(chased());
        x = 5;
        live(60);
        EXPECT_NEAR(copy->LocalPosition().x, 5, .01f);
        float width = ScrollingScript::Instance()->value, before = copy->Position().x;
        tile = "FirstLayer1_2";
        x = 8 - width;
        for (int frame = 0; frame < 60; frame++) {
            live(1);
            EXPECT_LT(std::abs(copy->Position().x - std::exchange(before, copy->Position().x)), 1) << "a leap";
        }
        EXPECT_NEAR(copy->LocalPosition().x, x, .01f);
        teller.told = {};  // the other player's game sends nothing
        Loop::Run(60 * 4);
        EXPECT_FALSE(chased()) << "monsters let go of it";
        live(120);
        EXPECT_TRUE(chased());
        other.Destroy(hero);
        Loop::Run(10);
        EXPECT_FALSE(copy->IsActiveIgnoringParents() || chased());
    }
    RoomClient::Game().SetPool({});
}

TEST_F(StageTogether, AMemberHasTheLeadersTime) {
    FoundParty();
    Join(other);
    for (bool isAway : {false, true}) {
        Go();
        WaitFor("the fight", [] { return GeneratorParent::forestGenerator->entranceComplete; });
        auto hero = other.Instantiate("PlayerFemaleForest", {})->Get<NetworkView>();
        Loop::Run(30);
        if (isAway)
            RoomClient::Game().Disconnect();
        else
            monsterNeedTokill = 0;  // this game sees the win first
        Loop::Run(10);
        EXPECT_FALSE(GeneratorParent::forestGenerator->isIncreaseExp);
        other.Call(hero, "PartyStageClear", RoomTarget::OthersBuffered, {0, 72});
        WaitToSee("StageClearPanel");
        EXPECT_EQ(StageResult::Now().seconds, 72);
        other.DestroyAllObjects();
    }
}

TEST_F(StageTogether, WhoLiesAtTheEndGetsNothingAndIsToldInTheVillage) {
    Enter();
    CurHp = 0;
    monsterNeedTokill = 0;
    WaitToSee("DynamicErrorPanel");
    EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("StageClearPanel"));
    Tap("OkayButton");
    WaitForScene("Lobby");
    WaitToSee("DynamicErrorPanel");
    auto why = UIScreenManager::Instance()->Open<DynamicErrorScreen>("DynamicErrorPanel");
    EXPECT_NE(why->messageLabel->text.find("fell"), std::string::npos) << why->messageLabel->text;
}

TEST_F(StageTogether, WhoPaysToGetUpAsItIsWonIsRewarded) {
    Enter();
    playerGem = 10;
    GeneratorParent::forestGenerator->GameOver();
    CurHp = 0;
    servers.game.injectedFaults = {{"renew_Revive", sandbox::Fault::CutShort}};
    Tap("GameOverPanel/Revive");
    monsterNeedTokill = 0;
    WaitToSee("StageClearPanel");
    EXPECT_EQ(CurHp, MaxHp);
}

TEST_F(StageTogether, WhoPaysToGetUpAsTheLineGoesGetsUpOnceItIsBack) {
    PlayAs("rich");
    PartyManager::Instance().EmitCreate("Foxes", 0, 0, "", 5);
    WaitFor("the party", [] { return PartyLink::partyState == PartyState::MASTER; });
    Go();
    WaitForWave();
    monsterNeedTokill = 1000;  // otherwise strong companions could win meanwhile
    Loop::Run(60);
    CurHp = 0;
    PlayerControlEvent::playerControlEvent()->Die(true, true);
    auto gems = Character().gems;
    WaitToSee("GameOverPanel/Revive");
    auto strikes = [] { return SceneView::IsTappable(*Node::FindActive("ControllerPanel/Buttons/Attack")); };
    EXPECT_FALSE(strikes());
    Loop::Off(poll);
    Tap("GameOverPanel/Revive");
    RoomClient::Game().Disconnect();
    Loop::Run(10);
    // The room service stays silent.
    poll = Loop::On(Loop::Phase::Receive, [this] {
        servers.web.Poll(0);
        servers.events.Poll();
    });
    Loop::Run(60 * 2);
    EXPECT_LT(Character().gems, gems);
    ExpectAliveAfterReturn();
    EXPECT_TRUE(strikes());
}

TEST_F(StageTogether, OthersAreSeenWhereTheyStand) {
    FoundParty();
    for (auto choose : {Stage, Daily, Temple}) {
        Go(choose);
        SCOPED_TRACE(int(forestType));
        Join(other);
        WaitFor("the character", [&] { return character && GeneratorParent::forestGenerator->entranceComplete; });
        CurHp = MaxHp = 1e6;
        Loop::Run(60);
        Values state = character->state;
        Ref<Node> hero = other.Instantiate("PlayerFemaleForest", {});
        hero->Get<Witness>()->told = state;
        Loop::Run(30);
        Vec3 seen = RoomClient::Game().FindView(hero->Get<NetworkView>()->id)->node->Position();
        Vec3 own = PlayerController::playerController()->parent->Position();
        EXPECT_NEAR(seen.x, own.x, .1f);
        EXPECT_NEAR(seen.y, own.y, .1f);
        other.Disconnect();
        character = {};
        LeaveStage::Now();
        WaitForVillage();
    }
}

TEST_F(StageTogether, CompanionsPushNoFriendAwayFromTheHero) {
    FoundParty("rich");
    Go(Temple);
    Join(other);
    WaitFor("the character", [&] { return character && GeneratorParent::forestGenerator->entranceComplete; });
    CurHp = MaxHp = 1e6;
    Loop::Run(60);
    Values state = character->state;
    constexpr float apart = 3;
    std::get<Vec3>(state[0]).x -= apart;
    Ref<Node> hero = other.Instantiate("PlayerFemaleForest", {});
    hero->Get<Witness>()->told = state;
    const float own = PlayerController::playerController()->parent->Position().x;
    for (int frame = 0; frame < 120; frame++) {
        Loop::Step();
        for (auto& companion : Node::FindComponents<Pet_ControlEvent>())
            companion->node->SetPosition({own - 1.5f, companion->node->Position().y, 0});
    }
    Ref<Node> seen = RoomClient::Game().FindView(hero->Get<NetworkView>()->id)->node;
    EXPECT_NEAR(seen->DrawnPosition().x, own - apart, 2);
}

TEST_F(StageTogether, AFightBeginsForAllMembersTogether) {
    FoundParty();
    PartyLink::room = place;
    partyMembers = {{.name = "Bramble"}};
    Go();
    Join(other);
    Loop::Run(5 * 60);
    EXPECT_TRUE(ForestGenerator::isStartLoading) << "Bramble's character is not there yet";
    EXPECT_EQ(Node::FindActive("downloadingDescription")->Get<Text>()->text, "Waiting for the others");
    Ref<Node> hero = other.Instantiate("PlayerFemaleForest", {});
    hero->Get<Witness>()->told = CharacterState(3, "FirstLayer1_1");
    Loop::Run(30);
    EXPECT_FALSE(ForestGenerator::isStartLoading);
}

TEST_F(StageTogether, AGuestFightsAlongAndGoesOnWhenItsLeaderGoesAmidAKill) {
    auto monster = Follow(Daily);
    EXPECT_FALSE(PlayerController::playerController()->isBattling);
    Tell(*monster, 60);
    EXPECT_TRUE(PlayerController::playerController()->isBattling) << "its companions fight on while it walks";
    Tell(*monster, -1);
    other.Disconnect();
    WaitFor("the next wave", [] { return !BattleField::Of(Combatant::Monster).empty(); });
}

TEST_F(StageTogether, WhoHasGotUpAfterABlowIsNotSeenToFallAgain) {
    Enter();
    Ref<Node> hero = other.Instantiate("PlayerFemaleForest", {});
    Values state = CharacterState(3, "FirstLayer1_1");
    constexpr const char* gettingUp = "[Battle] Hit 3 Recover";
    auto motion = std::ranges::find(state, Value(std::string("[Battle] Running")));
    *motion = std::string(gettingUp);
    *std::next(motion) = false;  // plays once
    hero->Get<Witness>()->told = state;
    Loop::Run(30);
    Ref<Node> copy = RoomClient::Game().FindView(hero->Get<NetworkView>()->id)->node;
    auto figure = copy->Child(0)->Get<SkeletonAnimation>();
    WaitFor("his rise", [&] { return figure->IsPlaying(gettingUp) && figure->State()->Current(0)->complete; });
    Loop::Run(30);
    EXPECT_TRUE(figure->State()->Current(0)->complete) << "he stands until he moves on";
}

TEST_F(StageTogether, InTheTempleOneReadsThatAFriendsLineIsInterrupted) {
    FoundParty();
    Go(Temple);
    Join(other);
    Ref<Node> hero = other.Instantiate("PlayerFemaleForest", {});
    Ref<Node> words = Node::FindActive("ForestHUDPanel")->Find("lineSign");
    hero->Get<Witness>()->told = CharacterState(3, "FirstLayer1_1");
    Loop::Run(180);
    EXPECT_FALSE(words->Active());
    hero->Get<Witness>()->told = {};  // his game sends nothing
    Loop::Run(60 * 4);
    EXPECT_TRUE(words->Active());
    EXPECT_EQ(words->Get<Text>()->text, "A player has disconnected");
}

TEST_F(StageTogether, WhoHasComeBackInTheTempleCountsForNoLeader) {
    auto monster = Follow(Temple, {0, 0, 0.f, 0.f, 0.f, 0.f, 0.f, 0.f});
    auto view = monster->node->Get<NetworkView>();
    other.Call(view, "MonsterRegen", RoomTarget::Others, {view->id, Vec3{}});
    Loop::Run(10);
    other.Disconnect();
    WaitFor("the lead", [] { return Here::IsRoomMaster(); });
    int left = monsterNeedTokill;
    GeneratorParent::forestGenerator->AllEnemyPool.at(0)->Child(0)->Get<EnemyInfo>()->EnemyTakeDamage(1e9, 1, 0);
    EXPECT_EQ(monsterNeedTokill, left);
}

TEST_F(StageTogether, WhoseLineIsAwayAsHeShouldGetUpInTheTempleGetsUpLater) {
    FoundParty();
    Go(Temple);
    curCooperativeDungeonData.playerRespawnTime = TimeSpan::FromSeconds(2);
    WaitFor("the start", [] { return !GeneratorParent::forestGenerator->IsWaitingToStart(); });
    auto countdown = [] {
        auto text = PlayerControlEvent::playerControlEvent()->respawnCooldownText;
        return text && text->text.starts_with("00:01");
    };
    CurHp = 0;
    PlayerControlEvent::playerControlEvent()->Die(true, true);
    WaitFor("the countdown", countdown);
    Loop::Off(poll);
    // The room service stays silent.
    poll = Loop::On(Loop::Phase::Receive, [this] {
        servers.web.Poll(0);
        servers.events.Poll();
    });
    RoomClient::Game().Disconnect();
    Loop::Run(60 * 3);
    EXPECT_FALSE(PlayerController::playerController());
    ExpectAliveAfterReturn();
}

TEST_F(StageTogether, ARaidersNameCanBeReadWhoeverFellBeforeHim) {
    Enter();
    RoomClient::Game().SetPool(std::make_shared<PhotonObjectPool>());
    for (bool falls : {true, false}) {
        Ref<Node> hero = other.Instantiate("PlayerFemaleBossRaid", {});
        auto view = hero->Get<NetworkView>();
        Loop::Run(10);
        if (falls) other.Call(view, "PlayerLocalScale", RoomTarget::Others, {Vec3{-1, 1, 1}, view->id});
        Loop::Run(10);
        Ref<Node> copy = RoomClient::Game().FindView(view->id)->node;
        EXPECT_GT(copy->Get<PhotonNetworkMovement_BossRaid>()->serverAndGuildText->node->World().x.x, 0);
        other.Destroy(hero);
        Loop::Run(10);
    }
    RoomClient::Game().SetPool({});
}

TEST_F(StageTogether, NoFriendCanReflectDamageAtThePlayer) {
    Enter();
    Loop::Run(60);
    int own = PlayerController::playerController()->node->GetInParents<NetworkView>()->id;
    auto fighter = other.Instantiate("PlayerMaleArena", {});  // it knows the call with which rivals reflect damage
    Loop::Run(30);
    other.Call(fighter->Get<NetworkView>(), "Player_RDamage", RoomTarget::Others, {1e12, own});
    Loop::Run(60);
    EXPECT_GT(CurHp, MaxHp / 2);
}
