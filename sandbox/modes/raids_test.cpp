// Tests raids with connections to the servers, but without a running game: entering, the players' equipment, and the
// boxes at the end.
#include "sandbox/modes/Raids.h"

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "sandbox/World_test.h"
#include "sandbox/social/Mails.h"

using namespace engine;
using namespace sandbox;

namespace {

struct Raider {
    EventClient link;
    RoomClient room;
    int players = 0, result = 0, entry = 0;

    Raider(Sandbox& world, const std::string& name) {
        std::string uuid = SignIn(world.store, name);
        link.SetAddress(world.WebAddress());
        link.On("YOUR_NAME", [this, name, uuid](const JSONNode&) {
            link.Emit("MY_NAME", "{\"name\":\"" + name + "\",\"uuid\":\"" + uuid + "\"}");
        });
        link.On("PlayerSetEquipment", [this](const JSONNode& data) { players = data["List"].Count(); });
        link.On("BOSSRAID_END", [this](const JSONNode& data) { result = data["retCode"].AsInt(); });
        link.On("BOSSRAID_USERIN", [this](const JSONNode& data) { entry = data["retCode"].AsInt(); });
        link.Connect();
        room.SetServer(world.rooms.Address());
        room.SetLocalName(name, uuid);
        room.Connect("0.1");
    }
    void Dress(const std::string& pieces) {
        link.Emit("BOSSRAID_PlayerSetEquipment", "{\"equipment\":\"" + pieces + "\",\"gender\":1,\"viewID\":1001}");
    }
};

struct RaidsTest : testing::Test {
    Sandbox world;
    explicit RaidsTest(const std::string& folder = "") : world(folder) {}
    Raider ann{world, "Ann"}, ben{world, "Ben"}, cleo{world, "Cleo"};
    int hook = Loop::On(Loop::Phase::Receive, [this] {
        world.Poll();
        for (Raider* one : {&ann, &ben, &cleo}) {
            one->link.Poll();
            one->room.Poll();
        }
    });
    int lasts = Raids::lasts, rests = Raids::bossRestSeconds;

    void SetUp() override {
        DateTime::SetClock([start = DateTime::Now()] {
            return start.AddSeconds(Time::RealSecondsSinceStart());
        });  // follows the loop's clock
        ASSERT_TRUE(Waits([&] { return ann.room.GetState() == RoomClient::State::Lobby; }));
        for (const char* name : {"Ann", "Ben", "Cleo"})
            ASSERT_TRUE(Waits([&] { return world.events.FindGuest(name) != nullptr; }));
    }
    void TearDown() override {
        Loop::Off(hook);
        Raids::lasts = lasts;
        Raids::bossRestSeconds = rests;
        DateTime::SetClock({});
    }

    static bool Waits(const std::function<bool()>& what) { return Loop::WaitForNetworkAnswer(what); }
    static int Enters(Raider& who, const std::string& room) {
        who.entry = 0;
        who.link.Emit("BOSSRAID_USERIN", "{\"photonName\":\"" + room + "\"}");
        Waits([&] { return who.entry != 0; });
        if (who.entry != 1) return who.entry;
        Waits([&] { return who.room.GetState() == RoomClient::State::Lobby; });
        who.room.JoinOrCreate(room, {});
        Waits([&] { return who.room.GetRoom() != nullptr; });
        return who.entry;
    }
    static void Tell(Raider& leader, double health) {
        leader.room.SetRoomProps({{"BossHP", health},
                                  {"Damages", std::vector<double>{700, 299, 1}},
                                  {"Names", std::vector<std::string>{"Ann", "Ben", "Cleo"}},
                                  {"Guilds", std::vector<std::string>{"", "Foxes", ""}}});
    }
    static double Health(Raider& who) {
        auto* health = FindProp(who.room.GetRoom()->props, "BossHP");
        return health ? Convert<double>(*health) : -1;
    }
    std::int64_t Gold(const char* name) {
        return world.store.Get<Character>(world.store.Get<NameOwner>(name)->character)->gold;
    }
};

}  // namespace

TEST_F(RaidsTest, EachHearsWhoWearsWhat) {
    for (Raider* one : {&ann, &ben}) EXPECT_EQ(Enters(*one, "BossRaid1"), 1);
    EXPECT_EQ(Enters(cleo, "BossRaid2"), 1);
    std::string whole = "a,b,c,d,e,f,g,h,i,j,k,l,m,n,o";
    ann.Dress(whole);
    cleo.Dress(whole);
    ASSERT_TRUE(Waits([&] { return ann.players == 1 && cleo.players == 1; }));
    ben.Dress("a,b");
    ben.Dress(whole);
    EXPECT_TRUE(Waits([&] { return ann.players == 2 && ben.players == 2; }));
    EXPECT_EQ(cleo.players, 1) << "that is another raid";
    ben.link.Emit("BOSSRAID_USEROUT", "{}");
    ann.Dress(whole);
    EXPECT_TRUE(Waits([&] { return ann.players == 1; }));
}

TEST_F(RaidsTest, SummerTimeEndsNoFight) {
    DateTime::SetClock({});
    ASSERT_EQ(Enters(ann, "BossRaid1"), 1);
    for (const char* name : {"Summer-1", "Winter0"}) {
        TimeZone zone(name);
        Raids::Of(world.events).Poll();
        EXPECT_EQ(world.store.Get<RaidRoom>("BossRaid1")->state, 0) << name;
    }
}

TEST_F(RaidsTest, ABossLivesOnAndPaysEachOnce) {
    for (Raider* one : {&ann, &ben, &cleo}) ASSERT_EQ(Enters(*one, "BossRaid1"), 1);
    Tell(ann, 1000);
    ASSERT_TRUE(Waits([&] { return Health(cleo) == 1000; }));
    Tell(ben, 0);
    Loop::Run(60);
    EXPECT_EQ(ann.result, 0) << "only who leads tells of the boss";
    for (Raider* one : {&ann, &ben, &cleo}) one->room.Leave();
    ASSERT_TRUE(Waits([&] { return world.rooms.core.PlayersIn("BossRaid1").empty(); }));

    for (Raider* one : {&ann, &ben, &cleo}) ASSERT_EQ(Enters(*one, "BossRaid1"), 1);
    EXPECT_EQ(Health(ann), 1000) << "nobody was there meanwhile";
    auto first = Gold("Ann"), second = Gold("Ben"), third = Gold("Cleo");
    Tell(ann, 0);
    ASSERT_TRUE(Waits([&] { return ann.result == 1 && ben.result == 1 && cleo.result == 1; }));
    EXPECT_GT(Gold("Ann") - first, Gold("Ben") - second);
    EXPECT_GT(Gold("Ben"), second);
    EXPECT_EQ(Gold("Cleo"), third) << "one blow is no part in it";

    ann.room.Leave();
    EXPECT_EQ(Enters(ann, "BossRaid1"), -3) << "he rests";
    first = Gold("Ann");
    world.store.Put("BossRaid1", RaidRoom{});  // his rest is over
    ben.room.Leave();
    cleo.room.Leave();
    ASSERT_TRUE(Waits([&] { return world.rooms.core.PlayersIn("BossRaid1").empty(); }));
    ASSERT_EQ(Enters(ann, "BossRaid1"), 1);
    EXPECT_EQ(Health(ann), -1) << "a new one";
    ann.result = 0;
    Tell(ann, 0);
    ASSERT_TRUE(Waits([&] { return ann.result == 1; }));
    EXPECT_EQ(Gold("Ann"), first) << "one box a day";
}

TEST_F(RaidsTest, EachBossHasABox) {
    for (auto& room : world.rooms.core.StandingRooms()) {
        ASSERT_EQ(Enters(ann, room), 1) << room;
        ann.result = 0;
        Tell(ann, 0);
        ASSERT_TRUE(Waits([&] { return ann.result == 1; })) << room;
        EXPECT_NE(world.store.Get<RaidRoom>(room)->places[0].box, "") << room;
        ann.room.Leave();
    }
}

TEST_F(RaidsTest, WhatFindsNoRoomComesByLetter) {
    Character of = *world.store.Get<Character>(world.store.Get<NameOwner>("Ann")->character);
    Belongings own = Belongings::Of(world.store, of);
    own.Places(MaterialBag) = int(own.materials.size());
    own.Save(world.store, of);
    ASSERT_EQ(Enters(ann, "BossRaid1"), 1);
    Tell(ann, 0);
    ASSERT_TRUE(Waits([&] { return ann.result == 1; }));
    EXPECT_EQ(Gold("Ann"), of.gold) << "all of it or nothing";
    auto letters = Mails::In(world.store, of, false);
    ASSERT_FALSE(letters.empty());
    EXPECT_FALSE(letters[0].parcel.IsEmpty());
}

TEST_F(RaidsTest, WhoHasLeftGetsTheBoxByLetter) {
    for (Raider* one : {&ann, &ben}) ASSERT_EQ(Enters(*one, "BossRaid1"), 1);
    ben.room.Leave();
    ASSERT_TRUE(Waits([&] { return world.rooms.core.PlayersIn("BossRaid1").size() == 1; }));
    auto before = Gold("Ben");
    Tell(ann, 0);
    ASSERT_TRUE(Waits([&] { return world.store.Get<RaidRoom>("BossRaid1")->HasBossFallen(); }));
    EXPECT_EQ(Enters(ben, "BossRaid1"), -3) << "the gate shows the ranking, and leads into no fight that is over";
    EXPECT_EQ(ann.result, 0);
    ASSERT_TRUE(Waits([&] { return ann.result == 1; }));
    EXPECT_EQ(Gold("Ben"), before) << "his game would not know of it";
    Character who = *world.store.Get<Character>(world.store.Get<NameOwner>("Ben")->character);
    EXPECT_FALSE(Mails::In(world.store, who, false).empty());
}

TEST_F(RaidsTest, WhoIsTooSlowHearsIt) {
    Raids::lasts = 1;
    ASSERT_EQ(Enters(ann, "BossRaid1"), 1);
    EXPECT_TRUE(Waits([&] { return ann.result == -1; }));
    ann.room.Leave();
    EXPECT_EQ(Enters(ann, "BossRaid1"), -4);
}

struct KeptRaids : OwnFolder, RaidsTest {
    KeptRaids() : RaidsTest(path) {}
};
TEST_F(KeptRaids, AFullDiskPutsNobodyOutAndPaysOnceThereIsRoom) {
    for (Raider* one : {&ann, &ben}) ASSERT_EQ(Enters(*one, "BossRaid1"), 1);
    auto gold = Gold("Ben");
    int errors = 0;
    auto watcher = SetLogWatcher([&](bool isError, std::string_view) {
        errors += isError;
        return true;
    });
    {
        FullDisk full;
        Tell(ann, 0);
        EXPECT_TRUE(Waits([&] { return errors > 1; }));
        EXPECT_EQ(world.rooms.core.PlayersIn("BossRaid1").size(), 2u);
    }
    SetLogWatcher(watcher);
    EXPECT_TRUE(Waits([&] { return ann.result == 1 && ben.result == 1; }));
    EXPECT_GT(Gold("Ben"), gold);
}

struct RaidMarket : WithAnn {};
TEST_F(RaidMarket, TakesGarnetsAndNoMoreThanThereAre) {
    constexpr int garnet = 831, moonStone = 601;
    With([&](Character&, Belongings& own) { Belongings::Add(world.store, own.materials, garnet, 2); });
    auto buy = [&] { return Ask("BossRaid/bossRaidMarketBuyItem", "bossRaidMarketBuyItem", {{"itemId", "2"}}); };
    int before = Own().OwnedCount(moonStone);
    JSONNode told = buy();
    EXPECT_EQ(told["useItemCount"].AsInt(), 1);
    constexpr int materials = 5;
    EXPECT_EQ(told["list"][0]["inventoryType"].AsInt(), materials);
    buy();
    EXPECT_EQ(Own().OwnedCount(moonStone), before + 2);
    EXPECT_EQ(buy()["retCode"].AsInt(), -652);
    EXPECT_EQ(Own().OwnedCount(garnet), 0);
}

TEST_F(RaidsTest, WhoeverBeatsABossAsTheServersEndIsPaidOnceTheyAreBack) {
    auto until = DateTime::Now().AddSeconds(600).milliseconds / 1000;
    world.store.Put("BossRaid1", RaidRoom{.until = until, .health = 0, .came = {"Ann"}, .places = {{"Ann", "", 700}}});
    Character who = *world.store.Get<Character>(world.store.Get<NameOwner>("Ann")->character);
    EXPECT_TRUE(Waits([&] { return !Mails::In(world.store, who, false).empty(); }));
    EXPECT_EQ(Enters(ann, "BossRaid1"), -3) << "he rests";
}
