// Fights in the arena, from the village to the new rating.
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/ArenaPlayerData.h"
#include "game/core/state/Party.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/modes/arena/field/AIControlEvent_Arena.h"
#include "game/ui/UIScreenManager.h"
#include "tests/Playing.h"

using namespace Hands;
using Data = ArenaStaticData;

struct ArenaFight : Playing {
    void Enter(const char* banner) {
        if (Scenes::Active() == "Lobby") Tap("showHUDToggle"), Tap("Arena");
        WaitForScene("ArenaLobby");
        Tap(banner);
        WaitFor("the own record", [] { return Data::ArenaFreeTicketCount > 0; });
        Tap("Match");
        WaitForScene("ArenaField");
        WaitToSee("StartAnimationPanel");
    }
    void WaitForTheStart() {
        WaitFor("the start", [] { return GeneratorParent::forestGenerator->entranceComplete; });
    }
    static std::vector<Ref<PhotonControl>> Fighters(bool own) {
        std::vector<Ref<PhotonControl>> all;
        for (auto& one : BattleField::Of(Stander::Character))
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
    Enter("yellowBanner");
    int before = Data::ArenaRating1;
    ASSERT_EQ(Fighters(false).size(), 1u);
    auto foe = Fighters(false)[0];
    auto own = PlayerController::playerController();
    EXPECT_EQ(foe->node->Get<AIControlEvent_Arena>()->nameText->text, Data::arenaEnemyName);
    EXPECT_LT(own->parent->Position().x, foe->node->Parent()->Position().x);
    EXPECT_GT(foe->Data().MaxHp, 100);
    Vec3 stood = foe->node->Parent()->Position();
    Loop::Run(30);
    EXPECT_EQ(foe->node->Parent()->Position(), stood) << "it waits for the start, too";
    WaitForTheStart();
    GameInformation::SetisAutoPlay(true);
    WaitFor("blows on both sides", [] { return Left(true) < .99 && Left(false) < .99; });
    WaitToSee("ArenaClearScreen");
    GameInformation::SetisAutoPlay(false);
    bool won = ArenaHandler::judg == 1;
    WaitFor("the new rating", [&] { return Data::ArenaRating1 != before; });
    EXPECT_EQ(Data::ArenaRating1 > before, won);
    Tap("TryAgain");
    WaitToSee("MatchingPanel");
    WaitForScene("ArenaField");
    WaitForTheStart();
    EXPECT_EQ(Fighters(true).size(), 1u);
    EXPECT_EQ(Fighters(false).size(), 1u);
    WaitToSee("ArenaClearScreen");
    Tap("Exit");
    WaitForScene("ArenaLobby");
    Tap("yellowBanner");
    WaitFor("the own record", [] { return Node::FindActive("record") && Data::ArenaFreeTicketCount > 0; });
    EXPECT_EQ(Data::Arena1Win + Data::Arena1Defeate, 2);
}

TEST_F(ArenaFight, CompanionsFightEachOtherBesideTheirFighters) {
    PlayAs("rich");
    Enter("blueBanner");
    WaitForTheStart();
    int foes = int(Data::m_eTeam == eTeam::Red ? eTeam::Blue : eTeam::Red);
    auto team = [](int side) {
        std::vector<Pet_ControlEvent*> all;
        for (auto* one : Pet_ControlEvent::AllHere())
            if (one->side == side) all.push_back(one);
        return all;
    };
    ASSERT_FALSE(team(int(Data::m_eTeam)).empty());
    ASSERT_FALSE(team(foes).empty());
    EXPECT_EQ(team(foes)[0]->player, Fighters(false)[0]);
    auto hurt = [&](int side) {
        auto all = team(side);
        return std::any_of(all.begin(), all.end(), [](auto* one) { return one->thisPetInfo->Left() < 1; });
    };
    GameInformation::CurHp = GameInformation::MaxHp;
    WaitFor("hurt companions on both sides", [&] { return hurt(foes) && hurt(int(Data::m_eTeam)); });
}

TEST_F(ArenaFight, ThreeFightThreeUntilTheTimeIsUp) {
    PlayAs("rich");
    Enter("redBanner");
    WaitForTheStart();
    EXPECT_EQ(Fighters(true).size(), 3u);
    EXPECT_EQ(Fighters(false).size(), 3u);
    WaitFor("blows on both sides", [] { return Left(true) < 2.9 && Left(false) < 2.9; });
    WaitToSee("ArenaClearScreen");
    EXPECT_EQ(Pet_ControlEvent::AllHere().Count(), 0) << "companions stay at home";
}
