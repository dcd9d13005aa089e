// Fights in the arena, from the village to the new rating.
#include <set>

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "game/battle/companions/PetRecord.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/ArenaPlayerData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Party.h"
#include "game/core/state/Properties.h"
#include "game/core/state/Speed.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/modes/arena/field/AIControlEvent_Arena.h"
#include "game/modes/arena/field/AIPlayerData.h"
#include "game/modes/arena/field/Pet_ControlEvent_Arena.h"
#include "game/modes/arena/field/PhotonNetworkMovement_Arena.h"
#include "game/modes/older/AIController.h"
#include "game/modes/older/PlayerStatusData.h"
#include "game/ui/UIScreenManager.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

using namespace Hands;
using Data = ArenaStaticData;

TEST(ArenaRecords, ThePlayersStatusIsToldAndReadAgain) {
    auto before = std::exchange(GameInformation::AttackMax, 1234.5);
    PlayerStatusData::LocalData().SetProperties();
    std::string told = PlayerStatusData::Get();
    GameInformation::AttackMax = before;
    EXPECT_EQ(PlayerStatusData::Converter(told).AttackMax, 1234.5);
    for (const char* wrong : {"", "nonsense", "{}x"}) EXPECT_ANY_THROW(PlayerStatusData::Converter(wrong)) << wrong;
}

TEST(ArenaCompanions, WhatTheyTakeFromWhomTheyStrikeIsAShareOrSoManyPoints) {
    GameStart::Prepare();
    PetItem item;
    item.petName = "Bog Witch";
    item.petType = "SupportDeBuff";
    item.petMaxHP = item.petPVPAttackMin = item.petPVPAttackMax = item.petDefense = 200;
    for (auto [by, left] : {std::pair(.1f, 180), {50.f, 150}, {0.f, 200}}) {
        item.PetSubtractAttackToEnemy = item.PetSubtractDefToEnemy = by;
        auto make = [&] {
            return Here::Make("Bog WitchArena", PetRecord::Of(item, 0, {}))->Get<Pet_ControlEvent_Arena>();
        };
        auto giver = make(), struck = make();
        giver->CheckDebuff(*struck);
        EXPECT_NEAR(struck->thisPetInfo->m_PVPpetAtkMax, left, .01);
        EXPECT_NEAR(struck->thisPetInfo->petDef, left, .01);
        auto rival = Here::Make("AIPlayerArena_Photon", {2, 0}, true)->Child(0)->Get<AIControlEvent_Arena>();
        rival->aiPlayerData = Shared<AIPlayerData>::New();
        rival->aiPlayerData->aiArenaData.AttackMax = rival->aiPlayerData->defence = 200;
        giver->CheckDebuff(*rival);
        EXPECT_EQ(rival->CombatStats().attackMax, left);
        EXPECT_EQ(rival->CombatStats().defence, left);
    }
    Loop::Reset();
    Templates::Clear();
}

TEST(ArenaCompanions, TheHealerOfAFighterWhomTheGameMovesCallsWhenHeIsHurt) {
    GameStart::Prepare();
    auto data = Shared<AIPlayerData>::New();
    data->aiArenaData.MaxHp = 100;
    ArenaHandler::enemyAiData = {data};
    PetItem item;
    item.petName = "River Nymph";
    item.petType = "SupportBuff";
    item.petMaxHP = 100;
    item.petSkillTime = 12;
    item.petMovementSpeed = .15f;
    item.petMovementSpeedTimeScale = item.petAttackSpeedTimeScale = 1;
    item.petSkillDistance = 3;
    item.skillBuffIncludePlayer = item.isBulletSkillFollowPosition = true;
    item.PetAdditionalHpToPlayer = .3f;
    item.PetHpRequiredToPlayer = .5f;
    int foes = int(Data::m_eTeam == eTeam::Red ? eTeam::Blue : eTeam::Red);
    auto rival = Here::Make("AIPlayerArena_Photon", {foes, 0}, true)->Child(0)->Get<AIControlEvent_Arena>();
    auto make = [&] {
        Vec3 at = rival->node->Parent()->Position();
        return Here::Make("River NymphArena", PetRecord::Of(item, 0, at))->Get<Pet_ControlEvent_Arena>();
    };
    auto healer = make(), enemy = make();
    healer->Follow(*rival);
    enemy->isMyCompanion = false;
    auto calls = [&] { return healer->tempSkillCooldown > 0; };
    EXPECT_FALSE(Loop::RunUntil(calls, 5));
    rival->HpSliderChange(.4f);
    EXPECT_TRUE(Loop::RunUntil(calls, 10));
    EXPECT_NEAR(rival->Hp(), 40, .01) << "it helps him no more than that";
    ArenaHandler::enemyAiData.clear();
    Loop::Reset();
    Templates::Clear();
}

struct ArenaFight : Playing {
    void Search(const char* banner) {
        if (Scenes::Active() == "Lobby") {
            Tap("showHUDToggle");
            Tap("Arena");
        }
        WaitForScene("ArenaLobby");
        Tap(banner);
        WaitFor("the own record", [] { return Data::ArenaFreeTicketCount > 0; });
        Tap("Match");
        WaitForScene("LoadingScreen");
    }
    void Enter(const char* banner, eTeam side = eTeam::Blue) {
        Search(banner);
        Data::m_eTeam = side;
        WaitForScene("ArenaField");
        WaitToSee("StartAnimationPanel");
    }
    void WaitForTheStart() {
        WaitFor("the start", [] { return GeneratorParent::forestGenerator->entranceComplete; });
    }
    static std::vector<Ref<PhotonControl>> Fighters(bool own) {
        std::vector<Ref<PhotonControl>> all;
        for (auto& one : BattleField::Of(Combatant::Character))
            if ((one.side == int(Data::m_eTeam)) == own) all.push_back(one.body->Get<PhotonControl>());
        return all;
    }
    static double Left(bool own) {
        double sum = 0;
        for (auto& one : Fighters(own)) sum += std::max(one->Hp(), 0.) / one->Data().MaxHp;
        return sum;
    }
};

TEST_F(ArenaFight, AloneOneMeetsAnothersCharacterAndTheRatingMoves) {
    PlayAs("rich");
    // Both answers are lost, so the game asks again. Nothing may count twice.
    servers.game.injectedFaults = {{"renew_ArenaRandomAi", sandbox::Fault::CutShort},
                                   {"renew_ArenaPlayerClear", sandbox::Fault::CutShort, 200, "", 2}};
    GameInformation::SetTimeScaleRate(2);
    Enter("yellowBanner");
    int before = Data::ArenaRating1;
    EXPECT_EQ(Data::ArenaFreeTicketCount, 4);
    ASSERT_EQ(Fighters(false).size(), 1u);
    auto foe = Fighters(false)[0];
    auto own = PlayerController::playerController();
    EXPECT_EQ(foe->node->Get<AIControlEvent_Arena>()->nameText->text, Data::arenaEnemyName);
    EXPECT_LT(own->parent->Position().x, foe->node->Parent()->Position().x);
    EXPECT_GT(foe->Data().MaxHp, 100);
    EXPECT_FALSE(foe->Data().EquipSkills.empty());
    Vec3 stood = foe->node->Parent()->Position();
    Loop::Run(30);
    EXPECT_EQ(foe->node->Parent()->Position(), stood) << "it waits for the start, too";
    WaitForTheStart();
    EXPECT_EQ(Time::scale, 1) << "the speed chosen for stages does not count";
    Vec3 from = own->parent->Position();
    Tap("autoPlayOnButton");
    WaitFor("steps by itself", [&] { return own->parent->Position().x > from.x + 1; });
    Tap("AutoPlayOffButton");
    Input::Press("Up", 20);
    EXPECT_GT(own->parent->Position().y, from.y + 1) << "the stick leads again";
    constexpr float highest = -3.065f;  // y of the upper edge, also for fighters that the game controls
    WaitFor("the field's upper edge", [&] {
        Input::Press("Up", 10);
        return own->parent->Position().y > highest - .01f;
    });
    EXPECT_LE(own->parent->Position().y, highest + .01f);
    Tap("autoPlayOnButton");
    WaitFor("a skill that it casts by itself", [&] { return own->player->AnimationName().starts_with("[Skill]"); });
    WaitFor("blows on both sides", [] { return Left(true) < .99 && Left(false) < .99; });
    WaitToSee("ArenaClearScreen");
    GameInformation::SetisAutoPlay(false);
    bool won = ArenaHandler::judg == 1;
    WaitFor("the new rating", [&] { return Data::ArenaRating1 != before; });
    EXPECT_EQ(Data::ArenaRating1 > before, won);
    Tap("TryAgain");
    WaitToSee("MatchingPanel");
    EXPECT_EQ(int(Data::m_eMatchKind), int(eMatchKind::is1vs1)) << "players may come this time";
    WaitForScene("ArenaField");
    WaitForTheStart();
    EXPECT_EQ(Fighters(true).size(), 1u);
    EXPECT_EQ(Fighters(false).size(), 1u);
    Loop::Step(12);  // as if the phone had slept for 12 seconds, which does no harm in a fight without other players
    WaitToSee("ArenaClearScreen");
    Mode::Now().left();  // as if a party called the player away: the result must not change
    Tap("Exit");
    WaitForScene("ArenaLobby");
    Tap("yellowBanner");
    WaitFor("the own record", [] { return Node::FindActive("record") && Data::ArenaFreeTicketCount > 0; });
    EXPECT_EQ(Data::Arena1Win + Data::Arena1Defeate, 2);
}

TEST_F(ArenaFight, WhoLeavesHasLost) {
    PlayAs("rich");
    Enter("yellowBanner");
    WaitForTheStart();
    int before = Data::ArenaRating1;
    Tap("Pause");
    Tap("Leave");
    Tap("Go");
    WaitForVillage();
    WaitFor("the loss", [before] { return Data::ArenaRating1 < before; });
}

TEST_F(ArenaFight, ThePauseButtonStopsNoMatch) {
    PlayAs("rich");
    Enter("yellowBanner");
    WaitForTheStart();
    GameInformation::CurHp = GameInformation::MaxHp = 1e9;  // otherwise the fight would be over first
    auto clock = [] { return std::stof(GeneratorParent::forestGenerator->timeAttack->text); };
    Tap("ForestHUDPanel/Pause");
    WaitToSee("PausePanel");
    EXPECT_EQ(Node::FindActive("PausePanel/Title")->Get<Text>()->text, "Leave");
    float before = clock();
    Loop::Run(60 * 5);
    EXPECT_NEAR(before - clock(), 5, .1);
}

TEST_F(ArenaFight, AFighterOfTheGamesObeysWhoeverPressesItsButtons) {
    PlayAs("rich");
    Enter("yellowBanner");
    WaitForTheStart();
    Loop::Run(10);  // by now the fighter has chosen how it begins the fight
    auto foe = Fighters(false)[0]->node->Get<AIControlEvent_Arena>();
    auto buttons = foe->node->Add<AIController>();
    auto casts = [&](int slot) {
        return foe->player->AnimationName() == "[Skill] " + foe->aiPlayerData->skills[slot].name;
    };
    buttons->OnSkillSlot1Click();
    buttons->OnSkillSlot2Click();  // refused, as the first skill still runs
    Loop::Run(20);
    EXPECT_TRUE(casts(0)) << foe->player->AnimationName();
    WaitFor("the end of the skill", [&] { return !buttons->isUseSkill; });
    buttons->OnSkillSlot2Click();
    EXPECT_TRUE(casts(1)) << foe->player->AnimationName();
}

TEST_F(ArenaFight, CompanionsFightEachOtherBesideTheirFighters) {
    PlayAs("rich");
    Enter("blueBanner");
    WaitForTheStart();
    int foes = int(Data::m_eTeam == eTeam::Red ? eTeam::Blue : eTeam::Red);
    auto team = [](int side) {
        std::vector<Pet_ControlEvent*> all;
        for (auto* one : Pet_ControlEvent::AllOnField())
            if (one->side == side) all.push_back(one);
        return all;
    };
    ASSERT_FALSE(team(int(Data::m_eTeam)).empty());
    ASSERT_FALSE(team(foes).empty());
    EXPECT_EQ(team(foes)[0]->player, Fighters(false)[0]);
    for (int side : {foes, int(Data::m_eTeam)})
        for (auto* one : team(side))
            EXPECT_TRUE(one->thisPetInfo->Left() == 1 && !one->petName.empty()) << one->petName;
    auto bar = [&](int side) { return team(side)[0]->thisPetInfo->foregroundHp->color.r; };
    EXPECT_NE(bar(foes), bar(int(Data::m_eTeam))) << "one sees whose they are";
    auto hurt = [&](int side) {
        auto all = team(side);
        return std::any_of(all.begin(), all.end(), [](auto* one) { return one->thisPetInfo->Left() < 1; });
    };
    GameInformation::SetisAutoPlay(true);  // otherwise the opponent's hits would interrupt each of the player's blows
    WaitFor("hurt companions on both sides", [&] {
        GameInformation::CurHp = GameInformation::MaxHp;
        return hurt(foes) && hurt(int(Data::m_eTeam));
    });
    GameInformation::SetisAutoPlay(false);
}

TEST_F(ArenaFight, ThreeFightThreeUntilTheTimeIsUp) {
    PlayAs("rich");
    Enter("redBanner", eTeam::Red);
    auto own = PlayerController::playerController();
    EXPECT_GT(own->parent->Position().x, 10);
    EXPECT_FALSE(own->player->flipX) << "who comes from the right looks to the left";
    WaitForTheStart();
    EXPECT_EQ(Fighters(true).size(), 3u);
    EXPECT_EQ(Fighters(false).size(), 3u);
    own->TakeDamage(1e12, false, false);
    ASSERT_LT(own->Hp(), 1);
    for (std::string heard : {"SlashHitEffect", "_Die"}) EXPECT_TRUE(SoundManager::IsPlaying(heard)) << heard;
    EXPECT_TRUE(Node::FindActive("ForestHUDPanel")) << "whoever has fallen watches, and may leave";
    constexpr float atItsPlace = 10;
    WaitFor("a look at those who go on", [] { return Camera::Main()->node->Position().x < atItsPlace - 2; });
    UIScreenManager::Instance()->Show("GameOverPanel");
    Tap("GameOverPanel/Revive");
    WaitFor("the own fighter on its feet", [&] { return own->Hp() >= 1 && !own->controllerScreen->isDying; });
    WaitFor("blows on both sides", [] { return Left(true) < 2.9 && Left(false) < 2.9; });
    WaitToSee("ArenaClearScreen");
    EXPECT_EQ(Pet_ControlEvent::AllOnField().Count(), 0) << "companions stay at home";
}

// Another player's object in the room where the match is made: it notes when he is sent away.
struct ForMatching : Component {
    static inline bool isSentAway = false;
    void KickMatch() { isSentAway = true; }
};
FIELDS(ForMatching, Component)
OWNER_CALLS(ForMatching, KickMatch)

// What another player's game sends of his character, up to the clock by which the others know that it still runs.
struct OtherFighter : Component, NetworkedComponent {
    static inline bool isCalled = false;  // his game has been told that the fight begins
    float clock = 1;
    void WaitForPlayerDone() { isCalled = true; }
    static inline float ownHealthThere = 0;  // how full the own character's bar is in his game
    void HpFillAmount(int, float part) { ownHealthThere = part; }
    void WriteStream(Values& values) override {
        values = {false, 100., std::string(), std::string(), std::string(), std::string("Bramble"), clock};
    }
};
FIELDS(OtherFighter, Component)
OWNER_CALLS(OtherFighter, WaitForPlayerDone, HpFillAmount)

// Up to five more players, bare clients whose characters nobody sees.
struct ArenaFightInCompany : ArenaFight {
    RoomClient others[5];
    int follow = 0;

    void SetUp() override {
        ArenaFight::SetUp();
        constexpr const char* names[] = {"Bramble", "Clover", "Sorrel", "Teasel", "Yarrow"};
        for (int i = 0; i < 5; i++) {
            others[i].SetServer(GameSettings::Get("server.rooms"));
            others[i].SetLocalName(names[i]);
            others[i].make = [](const std::string& name) {
                Ref<Node> made = Node::Create(name);
                if (name == "ForMatching") made->Add<ForMatching>();
                if (name.starts_with("Player")) made->Add<OtherFighter>();
                return made;
            };
        }
        follow = Loop::On(Loop::Phase::Receive, [this] {
            for (auto& other : others) {
                other.Poll();
                Follow(other);
            }
            std::this_thread::sleep_for(std::chrono::milliseconds(2));  // messages between the players need real time
        });
    }
    void TearDown() override {
        Loop::Off(follow);
        ArenaFight::TearDown();
    }
    static void Follow(RoomClient& other) {
        const std::string& field = GameInformation::currentRoom;
        if (ForMatching::isSentAway) return void(other.GetRoom() && other.Leave());
        if (other.GetRoom() && !field.empty() && other.GetRoom()->name != field) other.Leave();
        if (other.GetState() != RoomClient::State::Lobby || !other.RoomList()) return;
        for (auto& room : *other.RoomList())
            if (field.empty() ? GetPropAs<std::string>(room.props, "ArenaType") == "3VS3" : room.name == field)
                return void(other.Join(room.name));
    }
    void Come(int first, int last) {
        for (int i = first; i < last; i++) {
            others[i].Local().props = {{"PlayerID", 777 + i},
                                       {"PlayerLevel", 12},
                                       {"Gender", 1},
                                       {"ArenaData", PlayerController::OwnArenaData().Text()}};
            others[i].Connect("0.1");
        }
    }
    void PlayWith(int company) {
        PlayAs("rich");
        GameInformation::currentRoom.clear();
        ForMatching::isSentAway = false;
        Come(0, company);
    }
    void EnterTogether(int company = 2) {
        PlayWith(company);
        Enter("redBanner");
        WaitForTheStart();
        ASSERT_EQ(Fighters(false).size(), 3u);
    }
};

TEST_F(ArenaFightInCompany, NobodyCountsDownBeforeHisOpponentCan) {
    OtherFighter::isCalled = false;
    PlayWith(2);
    auto& other = others[0];
    other.SetLocalProps({{"ArenaData", std::string()}});  // he is not ready yet
    Search("redBanner");
    WaitForScene("ArenaField");
    WaitFor("the other", [&] { return other.GetRoom() && other.GetRoom()->name == GameInformation::currentRoom; });
    Ref<Node> figure = other.Instantiate("PlayerMaleArena", {0, -6, -6});
    auto view = figure->Get<NetworkView>();
    view->observed.Add(figure->Get<OtherFighter>());
    auto isClockKnown = [&] {
        auto seen = RoomClient::Game().FindView(view->id);
        return seen && seen->node->Get<PhotonNetworkMovement_Arena>()->OwnerClock() > 0;
    };
    WaitFor("his clock", isClockKnown);
    const int companion = other.Instantiate("Bog WitchArena", {0, -6, -6})->Get<NetworkView>()->id;
    WaitFor("his companion", [&] { return bool(RoomClient::Game().FindView(companion)); });
    auto seen = RoomClient::Game().FindView(companion)->node->Get<Pet_ControlEvent>();
    EXPECT_EQ(seen->pet->skeleton, "Bog WitchLobby") << "a game that sends only its name";
    GameInformation::CurHp = GameInformation::MaxHp / 2;
    WaitFor("the own health in his game", [] { return std::abs(OtherFighter::ownHealthThere - .5f) < .1f; });
    other.SetLocalProps({{"ArenaData", PlayerController::OwnArenaData().Text()}});
    WaitFor("the call", [] { return OtherFighter::isCalled; });
    Loop::Run(120);
    EXPECT_FALSE(Node::FindActive("StartAnimationPanel")) << "it is not known yet that the call has come";
    figure->Get<OtherFighter>()->clock = 2;
    WaitToSee("StartAnimationPanel");
}

TEST_F(ArenaFightInCompany, WhenTheGameThatLeadsTheFoesGoesTheyFightOnAsHurtAsBefore) {
    EnterTogether();
    ASSERT_EQ(RoomClient::Game().Players().size(), 3u);
    GameInfoProperties::SetProperties();  // a party's messages do this, too; it must not remove `ArenaData`
    EXPECT_FALSE(GetPropAs<std::string>(RoomClient::Game().Local().props, "ArenaData").empty());
    GameInformation::CurHp = GameInformation::MaxHp = 1e9;  // enough to survive three opponents
    GameInformation::SetisAutoPlay(true);
    WaitFor("hurt foes", [] { return Left(false) < 2.9; });
    GameInformation::SetisAutoPlay(false);
    RoomClient::Game().SetMaster(others[0].Local().actor);
    WaitFor("another leader", [] { return !Here::IsRoomMaster(); });
    Loop::Run(60);
    double foes = Left(false), own = GameInformation::CurHp;
    others[0].Leave();
    WaitFor("the lead", [] { return Here::IsRoomMaster(); });
    EXPECT_EQ(Fighters(false).size(), 3u);
    EXPECT_NEAR(Left(false), foes, 1e-6);
    WaitFor("their next blow", [&] { return GameInformation::CurHp < own; });
}

TEST_F(ArenaFightInCompany, OfTwoWhoSearchForThreeNobodyWaitsForEver) {
    std::set<std::string> read;
    ScopedFrameHook reads([&read] {
        if (auto words = Node::FindActive("MatchingPanel/processText")) read.insert(words->Get<Text>()->text);
    });
    EnterTogether(1);
    for (const char* words : {"Searching... 2/3", "Not enough players for a team. You're on your own!"})
        EXPECT_TRUE(read.contains(words)) << words;
    EXPECT_TRUE(ForMatching::isSentAway);
    EXPECT_TRUE(Here::IsSolo());
    EXPECT_EQ(Fighters(true).size(), 3u);
}

TEST_F(ArenaFightInCompany, SixWhoSearchOneAfterTheOtherFightEachOther) {
    PlayAs("rich");
    GameInformation::currentRoom.clear();
    ForMatching::isSentAway = false;
    Come(0, 2);  // three players: the game could already provide the opponents for them
    Tap("showHUDToggle");
    Tap("Arena");
    WaitForScene("ArenaLobby");
    Tap("redBanner");
    WaitFor("the own record", [] { return Data::ArenaFreeTicketCount > 0; });
    Tap("Match");
    for (int i = 2; i < 5; i++) {
        double until = Time::RealSecondsSinceStart() + 3;
        WaitFor("the next one", [until] { return Time::RealSecondsSinceStart() > until; });
        Come(i, i + 1);
    }
    WaitForScene("LoadingScreen");
    EXPECT_EQ(int(Data::m_eMatchKind), int(eMatchKind::is3vs3));
    EXPECT_EQ(ArenaHandler::roomBluePlayer.size(), 3u);
    EXPECT_EQ(ArenaHandler::roomRedPlayer.size(), 3u);
    EXPECT_FALSE(ForMatching::isSentAway);
}

TEST_F(ArenaFightInCompany, WhoIsAwayTooLongWinsNothingAndGetsHome) {
    EnterTogether();
    int before = Data::ArenaRating3;
    RoomClient::Game().SetServer("127.0.0.1:9");
    RoomClient::Game().Disconnect();
    EXPECT_EQ(Message().substr(0, 14), "Bad connection");
    RoomClient::Game().SetServer(GameSettings::Get("server.rooms"));
    Tap("OkayButton");
    WaitForVillage();
    EXPECT_EQ(Data::ArenaRating3, before);
}

TEST_F(ArenaFightInCompany, WhoComesBackAfterTheEndHearsWhoHasWon) {
    EnterTogether();
    constexpr double away = 3;
    RoomClient::Game().SetServer("127.0.0.1:9");
    RoomClient::Game().Disconnect();
    others[0].SetRoomProps({{"Winner", int(Data::m_eTeam)}});
    WaitFor("a while",
            [until = Time::RealSecondsSinceStart() + away] { return Time::RealSecondsSinceStart() > until; });
    ArenaHandler::judg = 0;
    RoomClient::Game().SetServer(GameSettings::Get("server.rooms"));
    WaitFor("the result", [] { return Node::FindActive("ArenaClearScreen") != nullptr; });
    EXPECT_EQ(ArenaHandler::judg, 1) << "three stand against one";
}

TEST_F(ArenaFightInCompany, WhoseClockIsBehindAgreesWithWhomTheFirstHasCalledTheWinner) {
    EnterTogether();
    others[0].SetRoomProps({{"Winner", int(Data::m_eTeam == eTeam::Red ? eTeam::Blue : eTeam::Red)}});
    for (auto& foe : Fighters(false)) foe->node->Get<AIControlEvent_Arena>()->HpSliderChange(0);
    WaitToSee("ArenaClearScreen");
    EXPECT_EQ(ArenaHandler::judg, 0) << "or both sides would win";
}

TEST_F(ArenaFightInCompany, WhoComesBackFallenLiesThereAndLooksTheSameInTheResults) {
    EnterTogether();
    auto fallen = others[0].Instantiate("PlayerMaleArena", {0, -6, -6});
    others[0].Call(fallen->Get<NetworkView>(), "PlayerAnim", RoomTarget::OthersBuffered,
                   {false, std::string("[Battle] Dying"), 1.f, std::string(), 0, 0});
    int id = fallen->Get<NetworkView>()->id;
    WaitFor("the figure", [id] { return bool(RoomClient::Game().FindView(id)); });
    Loop::Run(10);
    auto figure = RoomClient::Game().FindView(id)->node->GetInChildren<SkeletonAnimation>(true);
    EXPECT_TRUE(figure->IsPlaying("[Battle] Dying")) << figure->AnimationName();
    const std::string dress = "maleBasicShort,maleBasicShirt,maleBasicGloves,maleBasicBoots,Training Sword";
    others[0].Call(fallen->Get<NetworkView>(), "PlayerSetEquipment", RoomTarget::OthersBuffered,
                   {dress + ",MaleNormalHair 3,MaleNormalFace 1,", 0, id});
    WaitFor("his hair", [id] {
        return RoomClient::Game().FindView(id)->node->Get<PhotonNetworkMovement_Arena>()->outfit.hair == 3;
    });
    others[0].Leave();
    WaitFor("his end", [id] { return !RoomClient::Game().FindView(id); });
    EXPECT_EQ(Outfit::OfOpponent("Bramble", 0).hair, 3);
}
