// Entries to the dungeons and their rewards, tested by requests to the server.
#include "engine/data/Format.h"
#include "sandbox/World_test.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/modes/Entry.h"
#include "sandbox/modes/Temple.h"
#include "sandbox/multiplayer/Parties.h"
#include "sandbox/social/Mails.h"

using namespace sandbox;

struct Dungeons : WithAnn {
    static constexpr int opensAfter = 53;                          // the stage after which the castle gate opens
    engine::DateTime now = engine::DateTime::Of(2026, 1, 12, 12);  // a Monday
    Dungeons() {
        engine::DateTime::SetClock([this] { return now; });
    }
    ~Dungeons() override { engine::DateTime::SetClock({}); }
    void Own(int kind, int count) {
        With([&](Character&, Belongings& own) { Belongings::Add(world.store, own.materials, kind, count); });
    }
    int Held(int kind) { return WithAnn::Own().OwnedCount(kind); }
    int Code(const char* script, const char* root, Form form) { return Ask(script, root, form)["retCode"].AsInt(); }
};

TEST_F(Dungeons, AResultCountsOnceForEachStart) {
    Character ann = Ann();
    Entry::Begin(world.store, ann, "daily", 3);
    EXPECT_EQ(Entry::End(world.store, ann, "despair", 3), 0);
    EXPECT_EQ(Entry::End(world.store, ann, "daily", 4), 0);
    now = now.AddSeconds(2.5);
    EXPECT_EQ(Entry::End(world.store, ann, "daily", 3), 2.5);
    EXPECT_EQ(Entry::End(world.store, ann, "daily", 3), 0);
    Entry::Begin(world.store, ann, "daily");
    Entry::Begin(world.store, ann, "arena");
    EXPECT_EQ(Entry::End(world.store, ann, "daily"), 0) << "given up";
}

TEST_F(Dungeons, TheDaysOneIsFreeOnceThenTakesTicketsAndGivesAnEntryBackForAFullBag) {
    constexpr int ticket = 731, moonDew = 771;
    auto enter = [&] { return Code("DayDungen/DayDungen_UseTicket", "DayDungen_UseTicket", {}); };
    auto win = [&](const char* day = "1") {
        now = now.AddSeconds(2);  // long enough for a strong player
        return Ask("DayDungen/renew_DayDungenClear", "DayDungen_Clear",
                   {{"dayID", day}, {"grade", "1"}, {"battle_Type", "0"}, {"newBieCount", "0"}});
    };
    EXPECT_EQ(win()["retCode"].AsInt(), -10) << "nobody was in there";
    EXPECT_EQ(enter(), 1);
    EXPECT_EQ(win("2")["retCode"].AsInt(), -10) << "another day's";
    auto won = win();
    EXPECT_EQ(won["Reward_Items"].Count(), 2);
    EXPECT_EQ(Held(moonDew), won["Reward_Items"][0]["Quantity"].AsInt());
    EXPECT_EQ(enter(), -203);
    Own(ticket, 1);
    EXPECT_EQ(enter(), 1);
    EXPECT_EQ(Held(ticket), 0);
    With([&](Character&, Belongings& own) {
        own.materials.clear();
        own.Places(MaterialBag) = 0;
    });
    EXPECT_EQ(win()["retCode"].AsInt(), -42);
    EXPECT_EQ(Held(ticket), 1);
    Own(moonDew, 1);  // one reward has room on this stack; the other comes by letter
    EXPECT_EQ(enter(), 1);
    EXPECT_EQ(win()["Reward_Items"].Count(), 2);
    auto letters = Mails::In(world.store, Ann(), false);
    ASSERT_EQ(letters.size(), 1u);
    EXPECT_EQ(letters[0].parcel.amounts.size(), 1u);
}

TEST_F(Dungeons, APartysLeaderMayPayTheDaysOneWithStamina) {
    int before = Ann().stamina;
    auto paid = Ask("UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina_Party", "CharacterUseStaminaParty",
                    {{"stage", "3000"}, {"difficulty", "1"}});
    EXPECT_TRUE(paid["success"].AsBool());
    EXPECT_LT(Ann().stamina, before);
    now = now.AddSeconds(20);
    Form won = {{"dayID", "1"}, {"grade", "1"}, {"battle_Type", "1"}, {"newBieCount", "0"}};
    EXPECT_EQ(Code("DayDungen/renew_DayDungenClear", "DayDungen_Clear", won), 1);
    EXPECT_EQ(Code("DayDungen/renew_DayDungenClear", "DayDungen_Clear", won), -10) << "once";
}

TEST_F(Dungeons, WhoseReportHangsAsThePartyGoesOnHasWonAllTheSame) {
    auto begin = [&] {
        return Code("UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina_Party", "CharacterUseStaminaParty",
                    {{"stage", "3000"}, {"difficulty", "1"}});
    };
    auto win = [&](const char* day) {
        return Code("DayDungen/renew_DayDungenClear", "DayDungen_Clear",
                    {{"dayID", day}, {"grade", "1"}, {"battle_Type", "1"}, {"newBieCount", "0"}});
    };
    for (double late : {.5, 8.}) {
        EXPECT_EQ(begin(), 1);
        now = now.AddSeconds(20);
        EXPECT_EQ(begin(), 1);
        now = now.AddSeconds(late);
        EXPECT_EQ(win("1"), 1);
        now = now.AddSeconds(20);
        EXPECT_EQ(win("1"), 1);
        EXPECT_EQ(win("1"), -10) << "once each";
    }
    Entry::Begin(world.store, Ann(), "daily", 0, true);  // a free entry whose fight was lost
    now = now.AddDays(1);
    EXPECT_EQ(begin(), 1);
    now = now.AddSeconds(2);
    EXPECT_EQ(win("2"), 1) << "yesterday's fight does not count for it";
}

TEST_F(Dungeons, AMemberWhoArrivesAfterMidnightWinsTheDungeonThatHisPartyHasPaidFor) {
    std::string ben = SignIn(world.store, "Ben");
    Parties& parties = Parties::Of(world.events);
    parties.Enter(parties.FoundParty({.name = "Foxes"}, "Ann"), "Ben");
    now = engine::DateTime::Of(2026, 1, 12, 23, 59, 58);
    EXPECT_EQ(Code("DayDungen/DayDungen_UseTicket", "DayDungen_UseTicket", {{"party", "Ann,Ben"}}), 1);
    Form dungeon = {{"uuid", ben}, {"dayID", "1"}, {"grade", "1"}, {"battle_Type", "0"}};
    now = now.AddSeconds(5);
    world.game.Answer({"POST", "MonsterSpawn/SpawnMonsterPerStage/renew_DayDungen_Spawn_Monster", dungeon});
    now = now.AddSeconds(20);
    EXPECT_NE(world.game.Answer({"POST", "DayDungen/renew_DayDungenClear", dungeon}).body.find("\"retCode\":1"),
              std::string::npos);
}

TEST_F(Dungeons, TheArmouryGivesAPieceForEachKey) {
    constexpr int key = 733;
    auto enter = [&] {
        return Code("EquipmentDungeon/equipmentDungeonUseItem", "equipmentDungeonUseItem", {{"idx", "1"}});
    };
    EXPECT_EQ(enter(), -74);
    Own(key, 1);
    EXPECT_EQ(enter(), 1);
    now = now.AddSeconds(30);
    Deal::forcedLuck = 1;
    auto card = Ask("EquipmentDungeon/equipmentDungeonReward", "equipmentDungeonReward", {{"idx", "1"}})["list"][0];
    EXPECT_EQ(card["gradeLv"].AsInt(), 2);
    OwnedPiece piece = WithAnn::Own().pieces.back();
    EXPECT_EQ(piece.kind, card["equipmentId"].AsInt());
    EXPECT_EQ(piece.upgrade, 3);
    EXPECT_EQ(Code("EquipmentDungeon/equipmentDungeonReward", "equipmentDungeonReward", {{"idx", "1"}}), -10) << "once";
}

TEST_F(Dungeons, TheTowerIsClimbedFloorByFloor) {
    constexpr int moonStone = 601;
    auto enter = [&](const char* floor) {
        return Code("DespairTower/useItemAndMonsterInfo", "useItemAndMonsterInfo", {{"stage", floor}});
    };
    auto win = [&](const char* floor) {
        now = now.AddSeconds(25);
        return Code("DespairTower/rewardProcess", "rewardProcess", {{"stage", floor}});
    };
    int had = Held(moonStone);
    EXPECT_EQ(enter("2"), -10);
    EXPECT_EQ(enter("1"), 1);
    EXPECT_EQ(win("2"), -10);
    EXPECT_EQ(win("1"), 1);
    EXPECT_EQ(win("1"), -10);
    EXPECT_EQ(Held(moonStone), had + 3);
    EXPECT_EQ(enter("2"), -74) << "once a day free";
    Counters counters = Counters::Of(world.store, Ann());
    counters["tower"] = 59;
    counters["today/tower"] = 0;
    counters.Save(world.store, Ann());
    EXPECT_EQ(enter("60"), 1);
    EXPECT_EQ(win("60"), 1);
    auto best = Ask("DespairTower/ranking", "despairTowerRanking", {})["list"];
    EXPECT_EQ(best[0]["PlayerCharacterName"].AsText(), "Ann");
    EXPECT_EQ(best[0]["stage"].AsInt(), 60);
    EXPECT_GT(best[1]["stage"].AsInt(), 0) << "villagers have climbed, too";
}

TEST_F(Dungeons, AFullBagClosesTheMineOnlyWhileAUsualFindHasNoRoom) {
    constexpr int full = -42;
    constexpr int tries = 20;
    constexpr int borage = 361;
    constexpr int thyme = 362;
    auto cut = [&] { return Ask("ItemData/renew_GetGatheringResourceData", "GetGatheringResource", {}); };
    With([&](Character& ann, Belongings& own) {
        ann.level = 20;
        own.materials.clear();
        own.Places(MaterialBag) = 1;
    });
    Own(thyme, 1);
    std::string before = Everything();
    for (int i = 0; i < tries; i++) EXPECT_EQ(cut()["retCode"].AsInt(), full);
    EXPECT_EQ(Everything(), before) << "neither mana nor luck is used up";
    With([&](Character&, Belongings& own) { own.materials.clear(); });
    Own(borage, 1);
    for (int found = 0; found != thyme;) {  // the rare find has no stack, and comes by letter
        auto answer = cut();
        found = answer["Data"].AsInt();
        EXPECT_EQ(answer["mailed"].AsInt(), found == thyme);
        Counters rested = Counters::Of(world.store, Ann());
        rested["today/mana"] = 0;
        rested.Save(world.store, Ann());
    }
    EXPECT_EQ(Mails::In(world.store, Ann(), false).at(0).parcel.amounts.at(0).kind, thyme);
    EXPECT_EQ(Held(thyme), 0);
}

TEST_F(Dungeons, TheTempleKnowsEachPartysFastestVictory) {
    Temple::Won(world.store, 2, {"Ann", "Ben"}, 90);
    Temple::Won(world.store, 2, {"Ben", "Ann"}, 75);
    SignIn(world.store, "Cid");
    Temple::Won(world.store, 2, {"Cid"}, 80);
    Temple::Won(world.store, 2, {"Dot"}, 1);
    Temple::Won(world.store, 2, {"Eve"}, 60);  // Eve has been deleted
    Temple::Won(world.store, 3, {}, 9);
    auto best = Ask("CooperativeDungeon/ranking", "cooperativeDungeonRanking", {{"idx", "2"}})["list"];
    ASSERT_GT(best.Count(), 2) << "villagers have been there, too";
    EXPECT_EQ(best[0]["names"][0].AsText(), "Ben");
    EXPECT_EQ(best[0]["seconds"].AsInt(), 75);
    EXPECT_EQ(best[1]["names"].Count(), 1);
}

TEST_F(Dungeons, ADuelsListNamesWhoHasPlayedAndIsOfANearLevel) {
    for (auto [name, level] : {std::pair("Bob", 2), {"Zed", 100}}) {
        std::string uuid = SignIn(world.store, name);
        Character character = *Players::FindByName(world.store, name);
        character.level = level;
        world.store.Put(world.store.Get<NameOwner>(name)->character, character);
        world.game.Answer({"POST", "LoadPlayerData_SP/Player_Basic/renew_Character_Basic_Info", {{"uuid", uuid}}});
    }
    std::set<std::string> named;
    for (int list = 0; list < 3; list++) {
        std::string body =
            world.game.Answer({"POST", "PVP_Opponent_Data/OneVsOne/FourOpponent_1v1", {{"uuid", account.uuid}}}).body;
        auto names = engine::Split(body.substr(0, body.find('+')), ',');
        EXPECT_EQ(names.size(), 4u);
        named.insert(names.begin(), names.end());
    }
    EXPECT_EQ(named.size(), 12u) << "others each time";
    EXPECT_TRUE(named.contains("Bob"));
    EXPECT_FALSE(named.contains("Zed") || named.contains("Ann"));
}

TEST_F(Dungeons, ADuelsResultCountsNoSoonerThanSomebodyCanFall) {
    auto report = [&] {
        return world.game
            .Answer({"POST",
                     "SavePlayerData_V2/SavePlayer_V2.1/Player_Reputation/SavePlayer_Reputation_and_Class",
                     {{"uuid", account.uuid}, {"result", "WIN"}, {"mode", "SOLO"}}})
            .body;
    };
    EXPECT_EQ(report(), "1") << "against nobody";
    Entry::Begin(world.store, Ann(), "duel");
    now = now.AddSeconds(8);
    EXPECT_EQ(report(), "1210,Bronze,10");
    EXPECT_EQ(report(), "1") << "at once again";
}

TEST_F(Dungeons, ADuelWithoutAResultIsLostAsSoonAsItsPlayerComesBack) {
    auto points = [&] {
        return Ask("LoadPlayerData_SP/Player_Basic/renew_Character_Basic_Info", "Character_Basic_Info",
                   {})["Character_Basic_Stat"]["Char_PVPPOINTS"]
            .AsInt();
    };
    EXPECT_EQ(points(), 1200);
    EXPECT_EQ(Code("PVP_Opponent_Data/Start", "duelStart", {}), 1);
    for (int i = 0; i < 2; i++) EXPECT_EQ(points(), 1190);
}

TEST_F(Dungeons, TheGatePaysTwoRunsADayAndTenMoreForDiamonds) {
    constexpr int stardust = 610;
    auto pay = [&](const char* infinity) {
        return Code("UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina", "CharacterUseStamina",
                    {{"stage", "3000"}, {"use", "0"}, {"infinityMode", infinity}});
    };
    auto run = [&](const char* kills, double seconds, const char* lulu = "0") {
        Code("ChaosGate/renew_ChaosGateStart", "chaosgateStart", {});
        now = now.AddSeconds(seconds);
        return Ask("ChaosGate/renew_ChaosGateClear", "chaos_clear",
                   {{"kill", kills}, {"point", kills}, {"wave", "0"}, {"lulu", lulu}});
    };
    EXPECT_EQ(pay("0"), -145);
    With([&](Character& ann, Belongings&) {
        ann.stage = opensAfter;
        ann.gems = 40;
    });
    EXPECT_EQ(pay("0"), 1);
    auto left = [&] { return Ask("ChaosGate/renew_ChaosGateLoadData", "chaosgateLoadData", {})["paidRuns"].AsInt(); };
    EXPECT_EQ(left(), 2);
    std::int64_t before = Ann().gold;
    EXPECT_EQ(run("500", 60)["reward_info"][0]["Quantity"].AsInt(), 6) << "five a second count";
    std::int64_t plain = Ann().gold - before;
    run("500", 60, "1");
    std::int64_t gold = Ann().gold;
    EXPECT_NEAR(double(gold - before), (6 + 7) / 6. * double(plain), .02 * double(plain))
        << "the crowned one is worth a clear";
    int dust = Held(stardust);
    EXPECT_EQ(left(), 0);
    EXPECT_EQ(run("100", 60)["retCode"].AsInt(), 1) << "anybody may go on";
    EXPECT_EQ(Ann().gold, gold);
    EXPECT_EQ(pay("1"), 1);
    EXPECT_EQ(Ann().gems, 10);
    EXPECT_EQ(left(), 10);
    for (int i = 0; i < 11; i++) run("50", 60);
    EXPECT_EQ(Held(stardust), dust + 10);
    EXPECT_GT(Ann().gold, gold);
    EXPECT_EQ(Code("ChaosGate/renew_ChaosGateClear", "chaos_clear", {{"kill", "5"}}), -10) << "without a start";
}

TEST_F(Dungeons, TheGatesWeekEndsOnWednesdayWithDiamondsForItsBest) {
    With([](Character& ann, Belongings&) { ann.stage = opensAfter; });
    Code("ChaosGate/renew_ChaosGateStart", "chaosgateStart", {});
    now = now.AddSeconds(600);
    Ask("ChaosGate/renew_ChaosGateClear", "chaos_clear", {{"kill", "2000"}, {"point", "2000"}});
    auto own = [&] { return Ask("ChaosGate/renew_ChaosGateMyRanking", "chaos_my_ranking", {})["myRank"]; };
    EXPECT_EQ(own()["Rank"].AsInt(), 1);
    now = engine::DateTime::Of(2026, 1, 13, 23, 59);
    EXPECT_EQ(own()["Rank"].AsInt(), 1);
    EXPECT_TRUE(Mails::In(world.store, Ann(), false).empty());
    Code("ChaosGate/renew_ChaosGateStart", "chaosgateStart", {});
    now = engine::DateTime::Of(2026, 1, 14);
    Ask("ChaosGate/renew_ChaosGateClear", "chaos_clear", {{"kill", "50"}, {"point", "50"}});
    for (int i = 0; i < 2; i++) EXPECT_EQ(own()["Point"].AsInt(), 50) << "of the new week";
    auto letters = Mails::In(world.store, Ann(), false);
    ASSERT_EQ(letters.size(), 1u);
    EXPECT_EQ(letters[0].parcel.amounts[0].count, 200);
}

TEST_F(Dungeons, TheGatesWeekIsPaidOnceThoughTheClockGoesBackForAWhile) {
    With([](Character& ann, Belongings&) { ann.stage = opensAfter; });
    Code("ChaosGate/renew_ChaosGateStart", "chaosgateStart", {});
    now = now.AddSeconds(600);
    Ask("ChaosGate/renew_ChaosGateClear", "chaos_clear", {{"kill", "2000"}, {"point", "2000"}});
    for (int day : {14, 13, 14, 15}) {
        now = engine::DateTime::Of(2026, 1, day, 12);
        EXPECT_EQ(Ask("ChaosGate/renew_ChaosGateMyRanking", "chaos_my_ranking", {})["myRank"]["Point"].AsInt(), 0);
        EXPECT_EQ(Mails::In(world.store, Ann(), false).size(), 1u) << day;
    }
}
