// Tests what was stored while the clock was wrong, mostly a year ahead: it must still end in time.
#include "engine/data/Format.h"
#include "sandbox/World_test.h"
#include "sandbox/battle/Buffs.h"
#include "sandbox/economy/Market.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/modes/Entry.h"
#include "sandbox/modes/Raids.h"
#include "sandbox/social/Guilds.h"
#include "sandbox/social/Mails.h"

using namespace sandbox;
using engine::DateTime;

struct WrongClock : WithAnn {
    DateTime now = DateTime::Of(2026, 1, 12, 12);
    WrongClock() {
        DateTime::SetClock([this] { return now; });
    }
    ~WrongClock() override { DateTime::SetClock({}); }
};

TEST_F(WrongClock, HarmsNoLongerThanThePlayerSees) {
    With([](Character& ann, Belongings&) {
        ann.level = 30;
        ann.gold = 1'000'000;
    });
    auto leave = [&] {
        return Ask("Guild/guildJoinAndOut", "guildJoinAndOut", {{"option", "OUT"}})["retCode"].AsInt();
    };
    auto join = [&] {
        return Ask("Guild/guildJoinAndOut", "guildJoinAndOut", {{"option", "JOIN"}, {"guildId", "1"}})["retCode"]
            .AsInt();
    };
    SignIn(world.store, "Bo");
    Guilds::Found(world.store, "Foxes", *Players::FindByName(world.store, "Bo"));
    Guilds::Join(world.store, Guilds::Of(world.store, *Players::FindByName(world.store, "Bo"))->first, Ann());
    DateTime today = now;
    now = now.AddDays(365);
    EXPECT_EQ(leave(), 1);
    EXPECT_EQ(join(), -604);
    constexpr int rest = 600, halfAnHour = 1800;
    world.store.Put("BossRaid1", RaidRoom{.state = 1, .until = now.milliseconds / 1000 + rest});
    constexpr int ironSword = 254;
    int sword = 0;
    With([&](Character&, Belongings& own) {
        sword = own.pieces.emplace_back(Belongings::New<OwnedPiece>(world.store, ironSword)).id;
    });
    EXPECT_EQ(Ask("Market/renew_Add_Item", "addItem",
                  {{"inventoryType", "1"},
                   {"inventoryID", std::to_string(sword)},
                   {"count", "1"},
                   {"priceG", "90000000"},
                   {"dur_type", "1"}})["retCode"]
                  .AsInt(),
              1);

    now = today;
    EXPECT_EQ(join(), 1);
    auto raids = engine::JSONNode::Parse(Raids::Of(world.events).List().Text());
    EXPECT_EQ(raids["list"]["BossRaid1"]["startDate"].AsText(), "alive");
    auto offers = [&] {
        auto list = Ask("Market/renew_Item_List", "itemList", {})["item_list"];
        int own = 0;
        for (int i = 0; i < list.Count(); i++) own += list[i]["isOwn"].AsInt();
        return own;
    };
    EXPECT_EQ(offers(), 1);
    now = now.AddSeconds(halfAnHour + 1);
    EXPECT_EQ(offers(), 0);
    EXPECT_EQ(Mails::In(world.store, Ann(), false).at(0).parcel.things.pieces.at(0).id, sword);
}

TEST_F(WrongClock, CostsNobodyHisLetters) {
    auto letters = [&] { return Mails::In(world.store, Ann(), false); };
    auto send = [&](const char* title) { Mails::Send(world.store, Ann(), {.title = title}); };
    send("before");
    DateTime today = now;
    for (int days : {-31, 365}) {
        now = today.AddDays(days);
        send("meanwhile");
        EXPECT_EQ(Ask("Mail/renew_Character_OpenMail", "openMail",
                      {{"mail_id", std::to_string(letters().back().id)}})["retCode"]
                      .AsInt(),
                  1);
    }
    now = today;
    EXPECT_EQ(letters().size(), 3u);
    now = today.AddDays(29);
    EXPECT_EQ(letters().size(), 3u);
}

TEST_F(WrongClock, TakesNoLetterThatCameIntoAnEmptyMailbox) {
    Mails::Send(world.store, Ann(), {.title = "before"});
    Mails::Remove(world.store, Ann(), Mails::In(world.store, Ann(), false).at(0));
    DateTime today = now;
    now = today.AddDays(-31);
    Mails::Send(world.store, Ann(), {.title = "meanwhile"});
    SignIn(world.store, "Bo");
    Mails::Send(world.store, *Players::FindByName(world.store, "Bo"), {.title = "welcome"});
    now = today;
    EXPECT_EQ(Mails::In(world.store, Ann(), false).size(), 1u);
    EXPECT_EQ(Mails::In(world.store, *Players::FindByName(world.store, "Bo"), false).size(), 1u);
}

TEST_F(WrongClock, PaysNoDayTwice) {
    auto daysAfter = [&](int move) {
        now = now.AddDays(move);
        Ask("Login/renew_ProcessAttendanceComp", "ProcessAttendance", {});
        return Ann().days;
    };
    EXPECT_EQ(daysAfter(0), 1);
    for (int turn = 0; turn < 3; turn++) {
        EXPECT_EQ(daysAfter(-1), 1);
        EXPECT_EQ(daysAfter(1), 1);
    }
    EXPECT_EQ(daysAfter(1), 2);
    EXPECT_EQ(daysAfter(365), 3);
    EXPECT_EQ(daysAfter(-364), 3);
    EXPECT_EQ(daysAfter(1), 4) << "a clock that was ahead keeps nobody waiting";
}

TEST_F(WrongClock, TakesNobodysDay) {
    auto count = [&] {
        Counters counters = Counters::Of(world.store, Ann());
        int points = ++counters["today/points"];
        counters.Save(world.store, Ann());
        return points;
    };
    DateTime today = now;
    for (int turn = 1; turn <= 3; turn++) {
        EXPECT_EQ(count(), turn);
        now = today.AddDays(365);
        EXPECT_EQ(count(), turn);
        now = today;
    }
    now = today.AddDays(1);
    EXPECT_EQ(count(), 1);
}

TEST_F(WrongClock, EndsNoSeasonInTheArena) {
    auto win = [&] {
        Ask("Arena/renew_ArenaStart", "arenaStart", {{"type", "0"}});
        return Ask("Arena/renew_ArenaPlayerClear", "arenaClear", {{"type", "0"}, {"judg", "1"}})["playerScore"].AsInt();
    };
    DateTime today = now;
    int first = win();
    now = today.AddDays(-31);
    win();
    now = today;
    EXPECT_GT(win(), first);
    now = today.AddDays(31);
    EXPECT_EQ(win(), first);
}

TEST_F(WrongClock, TakesNobodysWin) {
    Entry::Begin(world.store, Ann(), "temple", 2);
    now = now.AddDays(-31);
    constexpr double soonest = 3;
    EXPECT_GT(Entry::End(world.store, Ann(), "temple", 2), soonest);
}

struct SummerTime : WithAnn {};

TEST_F(SummerTime, EndsNoFeast) {
    constexpr int moreGold = 707;
    Buffs::sharedBuffsEnabled = true;
    DateTime now = DateTime::UtcNow();
    for (double seconds : {-60, 0}) {  // the first feast begins after a minute
        DateTime::SetClock([=] { return now.AddSeconds(seconds); });
        world.Poll();
    }
    Buffs::sharedBuffsEnabled = false;
    DateTime::SetClock({});
    for (const char* name : {"Summer-1", "Winter0"}) {
        TimeZone zone(name);
        EXPECT_EQ(Buffs::ActiveSharedBuff(world.store).id, moreGold) << name;
    }
}
