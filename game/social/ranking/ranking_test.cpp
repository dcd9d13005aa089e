// The ranking, opened with the village's button.
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "game/core/state/Stats.h"
#include "game/social/ranking/LeaderboardScreen.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Deal.h"
#include "tests/Playing.h"

using namespace Hands;

struct Ranking : Playing {
    void TearDown() override {
        sandbox::Deal::forcedLuck = 0;
        Playing::TearDown();
    }
    static Ref<LeaderboardScreen> Board() {
        return UIScreenManager::Instance()->Open<LeaderboardScreen>("LeaderboardPanel");
    }
    static void Await(const std::string& first, int atLeast = 1) {
        WaitFor(first + " leads", [&] {
            auto& list = Board()->RankingList;
            return list.Count() >= atLeast && list[0].rankName == first;
        });
    }
};

TEST_F(Ranking, ComesOnceTheLineIsBack) {
    Play();
    Tap("showHUDToggle");
    EventClient::Game().Close();
    Tap("Ranking");
    WaitToSee("LeaderboardPanel");
    Loop::Run(120);
    EventClient::Game().Connect();
    Await("Emberly", 10);
}

TEST_F(Ranking, WhoIsOvertakenCarriesTheNewPlaceOverTheName) {
    Play();
    WaitFor("the own power", [] { return GameInformation::power > 0 && GameInformation::powerRank > 0; });
    constexpr int place = 77;
    sandbox::Json told;
    told["myPower"] = GameInformation::power;
    told["rank"] = place;
    servers.events.FindGuest(Character().name)->Emit("power", told);
    WaitFor("the place", [] { return GameInformation::powerRank == place; });
    EXPECT_EQ(GetPropAs<int>(RoomClient::Game().Local().props, "Rank"), place) << "others read it in raids";
}

TEST_F(Ranking, TheStrongestLeadAndFurtherPagesFollow) {
    Play();
    WaitFor("the own power", [] { return GameInformation::power > 0 && GameInformation::powerRank > 0; });
    Tap("showHUDToggle");
    Tap("Ranking");
    WaitToSee("LeaderboardPanel");
    Await("Emberly", 10);
    EXPECT_EQ(Board()->RankingList.Count(), 10);
    Board()->rows->onPulledPastEnd();  // as if the player had pulled the list past its end
    Await("Emberly", 20);
    EXPECT_EQ(Board()->RankingList[19].rankPlace, 20);
    Tap("LevelTab");
    Await("Emberly", 10);
    EXPECT_EQ(Board()->RankingList[0].rankPoints, "110");
    Tap("FriendsTab");
    Await("Marigold");
    EXPECT_EQ(Board()->myRankPlace->text, "1");
    Tap("GuildsTab");
    WaitFor("three guilds", [] { return Board()->RankingList.Count() == 3; });
    EXPECT_EQ(Board()->myRankPlace->text, "-");  // the player is in no guild
    EXPECT_FALSE(Board()->myPointsValue->node->Active());

    Tap("TopPlayers");
    Await("Emberly", 10);
    Tap("Row0");
    WaitToSee("EquipmentPanel");
}

TEST_F(Ranking, ALatePageOfPlayersIsNotTakenForGuilds) {
    Play();
    Tap("showHUDToggle");
    Tap("Ranking");
    WaitToSee("LeaderboardPanel");
    Await("Emberly", 10);
    Loop::Off(poll);  // the servers don't answer for a moment
    Board()->rows->onPulledPastEnd();
    Input::Tap("GuildsTab");
    Loop::Run(5);
    poll = Loop::On(Loop::Phase::Receive, [this] { servers.Poll(); });
    Loop::Run(60);
    EXPECT_EQ(Board()->RankingList.Count(), 3);
}

TEST_F(Ranking, NewStrengthIsToldAfterTheOutcomeThatItCouldGiveAway) {
    auto strip = [] { return bool(Node::FindActive("uiObject/updownText")); };
    PlayAs("rich");
    Tap("Bag");
    Tap("Cell10");
    Tap("equipButton");
    WaitFor("the strip of another sword", strip);
    UIScreenManager::Instance()->Show("ObtainPanel");
    Loop::Run(2);
    EXPECT_FALSE(strip()) << "it would lie over a gift's title";
    UIScreenManager::Instance()->ForceHide("ObtainPanel");
    Tap("backButton");
    Tap("showHUDToggle");
    Tap("Smithy");
    Tap("Weapons and armor");
    Tap("Strengthens");
    Tap("NominationPanel/CloseButton");
    Tap("Cell10");
    Tap("autoButton");
    double before = GameInformation::power;
    sandbox::Deal::forcedLuck = 1;
    Tap("startButton");
    WaitFor("the new strength", [&] { return GameInformation::power > before; });
    bool isSeen = false;
    auto done = [] { return bool(Node::FindActive("UpgradeSucessPanel/close")); };
    WaitFor("the outcome", [&] {
        isSeen |= strip();
        return done();
    });
    Loop::Run(120);
    EXPECT_FALSE(isSeen || strip());
    Tap("UpgradeSucessPanel/close");
    WaitFor("the strip", strip);
}

TEST_F(Ranking, TheStrengthOfANewLevelIsToldAfterTheLevel) {
    Play();
    Tap("Adventure");
    Tap("Stage0");
    Tap("startObject");
    WaitForWave();
    double before = GameInformation::power;
    GameInformation::monsterNeedTokill = 0;
    bool isEarly = false;
    auto strip = [] { return bool(Node::FindActive("uiObject/updownText")); };
    WaitFor("what was found", [&] {
        bool found = UIScreenManager::Instance()->IsVisible("DropSystemPanel");
        isEarly |= strip() && !found;
        return found;
    });
    EXPECT_GT(GameInformation::power, before) << "the first victory brings a level";
    EXPECT_FALSE(isEarly);
    WaitFor("the strip", strip);
    EXPECT_TRUE(Node::FindActive("DropSystemPanel/buttonContainer")) << "it lies over the chest";
}
