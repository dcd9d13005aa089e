#include <chrono>
#include <thread>

#include "game/battle/buffs/BuffManager.h"
#include "game/battle/hud/ForestHUDScreen.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/Stats.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/modes/arena/ArenaLobbyScreen.h"
#include "game/modes/arena/ArenaMatchingScreen.h"
#include "game/modes/arena/field/AIPlayerData.h"
#include "game/modes/older/OtherGameStatsInfo.h"
#include "game/net/ServerFunction.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/rooms/SlowLine_test.h"
#include "tests/Playing.h"

using namespace Hands;
using Data = ArenaStaticData;

TEST(Arena, RatingsAreTiersOfThreeSteps) {
    struct {
        int rating;
        const char *icon, *step;
    } cases[] = {{-5, "icon_tier_BRONZE", "3"},     {1199, "icon_tier_BRONZE", "3"},   {1200, "icon_tier_BRONZE", "2"},
                 {1499, "icon_tier_BRONZE", "1"},   {1500, "icon_tier_SILVER", "3"},   {2500, "icon_tier_GOLD", "2"},
                 {4000, "icon_tier_PLATINUM", "1"}, {4499, "icon_tier_PLATINUM", "1"}, {4999, "icon_tier_DIAMOND", "3"},
                 {5500, "icon_tier_DIAMOND", "1"}};
    for (auto& [rating, icon, step] : cases) {
        EXPECT_EQ(ArenaHandler::GetTierText(rating, true), icon) << rating;
        EXPECT_EQ(ArenaHandler::GetTierNumber(rating), step) << rating;
    }
}

TEST(Arena, AnotherCharactersStatsComeFromItsThings) {
    OtherGameStatsInfo stats;
    stats.PlayerLevel = 10;
    stats.BaseStrength = 14;
    stats.BaseVitality = 20;
    stats.AdditionalBonuses("STR", 2.9f);
    stats.AdditionalBonuses("", 5);
    stats.AdditionalBonuses("HP", 0);
    stats.AccessoryBonuses(AccessoryItem::ItemOptions::DEF, 20, true);
    stats.AccessoryBonuses(AccessoryItem::ItemOptions::HP, 20, false);
    stats.AddGemstoneBonus(3, 9);
    stats.AddGemstoneBonus(10, .02f);
    stats.AddGemstoneBonus(10, -1);
    WeaponItem weapon;
    weapon.PvPMinAttackValue = 100;
    weapon.PvPMaxAttackValue = 200;
    ArmorItem shirt, none;
    shirt.defValue = 50;
    stats.UpdateStatsInfo(weapon, shirt, none, none, none);
    EXPECT_EQ(stats.Strength, 16);
    EXPECT_EQ(stats.AttackMin, 116);
    EXPECT_EQ(stats.AttackMax, 216);
    EXPECT_FLOAT_EQ(float(stats.ArmorPoints), 60);
    EXPECT_EQ(stats.Defense, 13);
    EXPECT_EQ(stats.HpBonus, 0);
    EXPECT_FLOAT_EQ(stats.Dodge, .02f);
    EXPECT_GT(stats.MaxHp, 0);
    stats.InitializeSkillData();
    EXPECT_EQ(stats.equippedSkillsSlotArray.Count(), 8);
    EXPECT_EQ(stats.petEquipSlotArray.Count(), 4);
}

TEST(Arena, TheOldestRoomOfANearLevelIsJoined) {
    GameInformation::PlayerLevel = 40;
    Data::is1VS1 = true;
    auto room = [](const char* name, const char* made, int level, int players = 1, const char* open = "True",
                   const char* type = "1VS1") {
        return RoomEntry{name,
                         players,
                         2,
                         {{"ArenaType", std::string(type)},
                          {"RoomEnable", std::string(open)},
                          {"CreateTime", std::string(made)},
                          {"limitLevel", std::to_string(level)}}};
    };
    std::vector<RoomEntry> rooms{room("late", "2026-01-02 10:00:00", 40),
                                 room("far", "2026-01-01 10:00:00", 71),
                                 room("right", "2026-01-02 09:00:00", 70),
                                 room("full", "2026-01-01 10:00:00", 40, 2),
                                 room("closed", "2026-01-01 10:00:00", 40, 1, "False"),
                                 room("other", "2026-01-01 10:00:00", 40, 1, "True", "3VS3"),
                                 room("odd", "yesterday", 40),
                                 {"bare", 1, 2, {}}};
    auto found = [&] {
        const RoomEntry* room = ArenaMatchingScreen::Search(rooms, 2);
        return room ? room->name : "none";
    };
    EXPECT_EQ(found(), "right");
    std::erase_if(rooms, [](auto& one) { return one.name == "right" || one.name == "late"; });
    EXPECT_EQ(found(), "odd");
    Data::is1VS1 = false;
}

struct InArena : Playing {
    void Match(const char* banner) {
        if (Scenes::Active() == "Lobby") {
            WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
            Tap("showHUDToggle");
            Tap("Arena");
        }
        WaitForScene("ArenaLobby");
        Tap(banner);
        WaitFor("the own record", [] { return Data::ArenaFreeTicketCount > 0; });
        Tap("Match");
        WaitToSee("MatchingPanel");
    }
    std::string Foe() { return Node::FindActive("enemyName")->Get<Text>()->text; }
};

TEST_F(InArena, WhoIsAloneMeetsSomebodyInEveryKindOfMatch) {
    PlayAs("rich");
    for (const char* banner : {"blueBanner", "yellowBanner", "redBanner"}) {
        SCOPED_TRACE(banner);
        Match(banner);
        int tickets = Data::ArenaFreeTicketCount;
        WaitFor("an opponent", [&] { return !Foe().empty(); });
        EXPECT_EQ(Data::ArenaFreeTicketCount, tickets - 1);
        EXPECT_FALSE(Node::FindActive("MatchingPanel/BackButton"));
        EXPECT_EQ(Data::m_eTeam, eTeam::Blue);
        WaitForScene("LoadingScreen");
        EXPECT_EQ(GameInformation::currentRoom, "") << "nobody else needs to see it";
        WaitForScene("ArenaField");
        ArenaHandler::ResetHandleData();
        ArenaHandler::ToArena();
    }
}

TEST_F(InArena, NothingIsSaidOfTheOwnRecordBeforeItHasCome) {
    PlayAs("rich");
    ArenaHandler::ToArena();
    Tap("yellowBanner");
    WaitToSee("ArenaLobbyPanel/seasonTimerLeft");
    Data::isRecordLoaded = false;  // as if the server had not sent the record yet
    UIScreenManager::Redraw();
    Loop::Run(2);
    for (const char* untold : {"seasonTimerLeft", "ticketCount", "record", "tierName"})
        EXPECT_FALSE(Node::FindActive("ArenaLobbyPanel/" + std::string(untold))) << untold;
    Wait(ArenaHandler::GetArenaInfo());
    WaitToSee("ArenaLobbyPanel/seasonTimerLeft");
    Wait(ServerFunction::Arena().ArenaRandomAI({}));
    Wait(ServerFunction::Arena().ArenaClear(1));
    UIScreenManager::Redraw();
    Loop::Run(2);
    EXPECT_FALSE(Node::FindActive("ArenaLobbyPanel/record")) << "new points would stand beside old victories";
}

TEST_F(InArena, OnASlowLineFreeFightsCountFromTheFirstTapOn) {
    PlayAs("rich");
    ArenaHandler::ToArena();
    Tap("yellowBanner");
    WaitToSee("Match");
    Data::ArenaFreeTicketCount = Data::ArenaTicketCount = 0;  // as if the server had not sent the record yet
    servers.game.injectedFaults = {{"renew_ArenaPlayerInfo", sandbox::Fault::Slow}};
    CoroutineHandler::Instance()->RunCoroutine(ArenaHandler::GetArenaInfo());
    Input::Tap("Match");
    WaitToSee("MatchingPanel");
}

TEST_F(InArena, TheBackKeyLeadsHomeStepByStep) {
    PlayAs("rich");
    ArenaHandler::ToArena();
    Tap("blueBanner");
    WaitToSee("ArenaLobbyPanel");
    Input::Press("Escape");
    WaitFor("the choice", [] { return !Node::FindActive("ArenaLobbyPanel"); });
    Input::Press("Escape");
    WaitForScene("Lobby");
}

TEST_F(InArena, ANewDaysRanksAreSeenWhereOneStands) {
    PlayAs("traveller");
    ArenaHandler::ToArena();
    Tap("yellowBanner");
    auto isAtOwnPlace = [] { return Node::FindActive("nameBar") && !Node::FindActive("Left/rows/content/Row0"); };
    WaitFor("the own place", isAtOwnPlace);
    Wait(UIScreenManager::Instance()->Open<ArenaLobbyScreen>("ArenaLobbyPanel")->Reload());
    Loop::Run(60);
    EXPECT_TRUE(isAtOwnPlace());
}

TEST_F(InArena, ANewSeasonBeginsOnAllTabs) {
    PlayAs("rich");
    ArenaHandler::ToArena();
    Tap("yellowBanner");
    auto best = [] {
        Tap("ArenaLobbyPanel/Tab1");
        WaitToSee("Row0/PlayerName");
        return Node::FindActive("Row0/PlayerName")->Get<Text>()->text;
    };
    std::string lastSeason = best();
    Tap("ArenaLobbyPanel/Tab0");
    DateTime::SetClock([start = DateTime::Of(2027, 1, 1), since = Time::RealSecondsSinceStart()] {
        return start.AddSeconds(Time::RealSecondsSinceStart() - since);
    });
    WaitFor("the new season", [] { return Data::StartTime == DateTime::Of(2027, 1, 1); });
    WaitForAnswers();
    EXPECT_NE(best(), lastSeason);
}

TEST_F(InArena, FriendsAreRankedWhileMoreOfTheOthersComes) {
    PlayAs("rich");
    servers.game.injectedFaults = {{"renew_ArenaRanking", sandbox::Fault::Slow}};
    CoroutineHandler::Instance()->RunCoroutine(ServerFunction::Arena().ArenaRanking(1, 5, 0));
    Wait(ServerFunction::Arena().ArenaRanking(1, 5, 1));
    EXPECT_TRUE(Data::ArenaRankUpdate);
}

TEST_F(InArena, AnOpponentWhoIsGoneIsAskedForOnce) {
    PlayAs("rich");
    std::shared_ptr<AIPlayerData> foe;
    auto load = [&]() -> Task { foe = co_await ArenaHandler::loadAiPlayer(123456789, "Nobody", 0); };
    Wait(load());
    EXPECT_EQ(foe->aiArenaData.Level, 1) << "somebody stands there all the same";
    Tap("OkayButton");
}

TEST_F(InArena, WhoseLineIsLostAsHisOpponentIsDrawnPaysOnce) {
    constexpr const char* draw = "Arena/renew_ArenaRandomAi";
    PlayAs("rich");
    servers.game.injectedFaults = {{draw, sandbox::Fault::CutShort}};
    Match("yellowBanner");
    int tickets = Data::ArenaFreeTicketCount;
    WaitFor("the draw", [&] { return servers.game.asked[draw] == 1; });
    RoomClient::Game().Disconnect();
    WaitForScene("ArenaField");
    WaitFor("the start", [] { return GeneratorParent::forestGenerator->entranceComplete; });
    Wait(ArenaHandler::GetArenaInfo());
    EXPECT_EQ(Data::ArenaFreeTicketCount, tickets - 1);
    EXPECT_EQ(Data::Arena1Defeate, 0);
}

TEST_F(InArena, TheLastTicketStillPaysForAFightWhoseLineWasLostBeforeIt) {
    PlayAs("rich");
    auto counters = sandbox::Counters::Of(servers.store, Character());
    counters["today/arena"] = 4;
    counters["arenaTickets"] = 0;
    counters.Save(servers.store, Character());
    Match("blueBanner");
    WaitFor("an opponent", [] { return ArenaHandler::MatchingDone; });
    std::string foe = Data::arenaEnemyName;
    RoomClient::Game().Disconnect();
    Tap("OkayButton");
    EXPECT_EQ(Data::ArenaFreeTicketCount + Data::ArenaTicketCount, 0);
    Tap("Match");
    WaitForScene("ArenaField");
    EXPECT_EQ(Data::arenaEnemyName, foe);
}

TEST_F(InArena, AHundredTicketsAreBoughtForDiamonds) {
    PlayAs("rich");
    WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
    Tap("showHUDToggle");
    Tap("Arena");
    Tap("yellowBanner");
    int diamonds = GameInformation::PlayerGem();
    servers.game.injectedFaults = {{"renew_ItemMall_Buy", sandbox::Fault::CutShort}};
    Tap("BuyTicket");
    Tap("DynamicYesNoNoticePanel/Yes");
    WaitFor("the tickets", [] { return Data::ArenaTicketCount == 100; });
    EXPECT_EQ(GameInformation::PlayerGem(), diamonds - 100);
}

struct InArenaWithAnother : InArena {
    RoomClient other;
    int poll = 0;

    void SetUp() override {
        InArena::SetUp();
        poll = Loop::On(Loop::Phase::Receive, [this] {
            other.Poll();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));  // messages between the players need real time
        });
        other.SetServer(GameSettings::Get("server.rooms"));
        other.SetLocalName("Bramble");
        other.Local().props = {{"PlayerID", 777}, {"PlayerLevel", 12}, {"Gender", 1}};
        other.make = [](const std::string& name) { return Node::Create(name); };
        other.Connect("0.1");
    }
    void TearDown() override {
        Loop::Off(poll);
        InArena::TearDown();
    }
    void OpenRoom(const std::string& name, const std::string& type, const std::string& created) {
        Props props{{"ArenaType", type},
                    {"CreateTime", created},
                    {"RoomEnable", std::string("True")},
                    {"limitLevel", std::to_string(GameInformation::PlayerLevel)}};
        other.Create(name, {.limit = type == "1VS1" ? 2 : 6,
                            .props = props,
                            .lobbyProps = {"ArenaType", "CreateTime", "RoomEnable", "limitLevel"}});
    }
};

TEST_F(InArenaWithAnother, OfTwoRoomsMadeInTheSameInstantOneIsLeft) {
    PlayAs("rich");
    Match("yellowBanner");
    WaitFor("the own room", [] { return RoomClient::Game().GetRoom() != nullptr; });
    OpenRoom("older", "1VS1", "2026-01-01 10:00:00");
    WaitFor("both in one room", [&] { return other.GetRoom() && other.Players().size() == 2; });
    EXPECT_EQ(ArenaHandler::isUser, 0);
}

// The other player is about to leave his own room for this one, which can take a while over a slow line.
TEST_F(InArenaWithAnother, WhoBeganAMomentLaterIsAwaited) {
    PlayAs("rich");
    Match("yellowBanner");
    WaitFor("the own room", [] { return RoomClient::Game().GetRoom() != nullptr; });
    OpenRoom("younger", "1VS1", "2099-01-01 10:00:00");
    WaitFor("the other's room", [&] { return other.GetRoom() != nullptr; });
    Loop::Run(60 * 2.5);
    EXPECT_FALSE(ArenaHandler::MatchingDone) << "after 1.8 seconds the game would add an opponent of its own";
    other.Leave();
    WaitFor("the lobby", [&] { return other.GetState() == RoomClient::State::Lobby; });
    other.Join(RoomClient::Game().GetRoom()->name);
    WaitFor("the match", [] { return ArenaHandler::MatchingDone; });
    EXPECT_EQ(ArenaHandler::isUser, 0);
}

TEST_F(InArenaWithAnother, WhomTooFewSendAwayReadsSoAndGoesOnAlone) {
    PlayAs("rich");
    OpenRoom("", "3VS3", "2026-01-01 10:00:00");
    Match("redBanner");
    WaitFor("both in one room", [&] { return other.GetRoom() && other.Players().size() == 2; });
    other.SetRoomVisible(false);
    other.SetRoomOpen(false);
    other.Call(other.Instantiate("ForMatching", {})->Get<NetworkView>(), "KickMatch", RoomTarget::Others);
    WaitFor("the words", [] {
        auto words = Node::FindActive("processText");
        return words && words->Get<Text>()->text == "Not enough players for a team. You're on your own!";
    });
}

TEST_F(InArenaWithAnother, WhoHearsOfTheMatchAfterTheOtherHasLeftFollowsHim) {
    PlayAs("rich");
    OpenRoom("first", "1VS1", "2026-01-01 10:00:00");
    Match("yellowBanner");
    WaitFor("both in one room", [&] { return other.GetRoom() && other.Players().size() == 2; });
    auto view = other.Instantiate("ForMatching", {})->Get<NetworkView>();
    // The fight's room is named after the first player. The room's master can change in a gap of the line.
    std::vector<PlayerId> blue{{other.Others()[0].actor}}, red{{other.Local().actor}};
    std::string room = "first_" + std::to_string(GetPropAs<int>(other.Others()[0].props, "PlayerID"));
    other.Call(view, "ArenaMatchingDone", RoomTarget::AllBuffered);
    other.Call(view, "SendTeam", RoomTarget::AllBuffered, {blue, red});
    other.Leave();
    WaitFor("an opponent", [&] { return !Foe().empty(); });
    EXPECT_EQ(Foe(), "Bramble");
    WaitForScene("LoadingScreen");
    EXPECT_EQ(GameInformation::currentRoom, room);
}

// The other player's game has made the match, because this player's line was interrupted while his game loaded an
// opponent of its own.
TEST_F(InArenaWithAnother, WhoLoadsAnOpponentInAGapOfTheLineFightsThePlayerWhoHasComeIn) {
    PlayAs("rich");
    sandbox::SlowLine line(servers.rooms);
    RoomClient& game = RoomClient::Game();
    game.SetServer(line.Address());
    game.Disconnect();
    WaitFor("the village's room", [&] { return game.GetRoom() != nullptr; });
    Match("yellowBanner");
    WaitFor("the own room", [&] { return game.GetRoom() != nullptr; });
    servers.game.injectedFaults = {{"renew_ArenaRandomAi", sandbox::Fault::Silence}};
    line.isCut[line.Game] = line.isCut[line.Service] = true;
    other.Join(game.GetRoom()->name);
    WaitFor("the lead", [&] { return other.GetRoom() && other.IsMaster(); });
    auto view = other.Instantiate("ForMatching", {})->Get<NetworkView>();
    other.Call(view, "ArenaMatchingDone", RoomTarget::AllBuffered);
    other.Call(view, "SendTeam", RoomTarget::AllBuffered,
               {std::vector<PlayerId>{{other.Others()[0].actor}}, std::vector<PlayerId>{{other.Local().actor}}});
    Loop::Run(60);
    line.isCut[line.Game] = line.isCut[line.Service] = false;
    WaitFor("an opponent", [&] { return !Foe().empty(); });
    EXPECT_EQ(Foe(), "Bramble");
    EXPECT_EQ(ArenaHandler::isUser, 0);
    EXPECT_TRUE(ArenaHandler::enemyAiData.empty());
    game.SetServer(GameSettings::Get("server.rooms"));
}

TEST_F(InArenaWithAnother, TwoPlayersFindEachOther) {
    PlayAs("rich");
    Match("yellowBanner");
    int tickets = Data::ArenaFreeTicketCount;
    WaitFor("a villager", [] { return ArenaHandler::MatchingDone; });
    RoomClient::Game().Disconnect();
    Tap("OkayButton");
    Tap("Match");
    WaitToSee("MatchingPanel");
    WaitFor("its room in the other's list", [&] {
        for (auto& room : other.RoomList() ? *other.RoomList() : std::vector<RoomEntry>())
            if (GetPropAs<std::string>(room.props, "ArenaType") == "1VS1") return other.Join(room.name);
        return false;
    });
    WaitFor("an opponent", [&] { return !Foe().empty(); });
    EXPECT_EQ(Foe(), "Bramble");
    EXPECT_EQ(Node::FindActive("enemyLevel")->Get<Text>()->text, "Lv. 12");
    EXPECT_EQ(Data::m_eTeam, eTeam::Blue);
    EXPECT_EQ(ArenaHandler::isUser, 0);
    auto words = Node::FindActive("processText")->Get<Text>();
    WaitFor("the word for the wait", [&] { return words->text == "Waiting for the others"; });
    other.Leave();
    WaitForScene("LoadingScreen");
    EXPECT_NE(GameInformation::currentRoom, "");
    double usual = GameInformation::MaxHp;
    sandbox::Protocol::isStrict = false;  // only the local servers raise the players' health for a match
    WaitForScene("ArenaField");
    EXPECT_EQ(Data::ArenaFreeTicketCount, tickets - 1) << "one ticket for both";
    WaitFor("the start", [] { return GeneratorParent::forestGenerator->entranceComplete; });
    Wait(GameStatsInfo::UpdateStatsInfoToPHP());  // sends the stats to the server, as the game does when a boost ends
    sandbox::Json bought;
    bought["buffId"] = bought["level"] = 1;
    bought["stat"] = sandbox::StatsToJson(
        sandbox::StatsOf(*sandbox::Players::FindByName(servers.store, GameInformation::FinalUsername)));
    servers.events.FindGuest(GameInformation::FinalUsername)->Emit("GUILD_BUFF_BUY", bought);
    WaitFor("the guild's boost", [] { return BuffManager::Instance().HasBuff(10001); });
    EXPECT_GT(GameInformation::MaxHp, 5 * usual) << "or equals would fall by the first blow";
    EXPECT_EQ(Node::FindActive("ForestHUDPanel")->Get<ForestHUDScreen>()->hpSlider->FillAmount(), 1);
    auto own = Character();
    own.level++;  // so that he has more health after the fight than before it
    sandbox::Players::Save(servers.store, servers.store.All<sandbox::Account>().at(0), own);
    PlayerController::playerController()->TakeDamage(1e12, false, false);
    WaitToSee("ArenaClearScreen");
    EXPECT_EQ(ArenaHandler::judg, 0) << "nobody is left standing";
    double present = sandbox::StatsOf(own).hp;
    WaitFor("his health from the answer", [present] { return GameInformation::MaxHp == present; });
    Tap("ArenaClearScreen/Exit");
    WaitForScene("ArenaLobby");
    EXPECT_EQ(GameInformation::MaxHp, present);
}
