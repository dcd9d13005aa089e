// Tests the territory with connections to the servers, but without a running game: entering, paying, and holding
// stages.
#include "engine/core/Loop.h"
#include "engine/data/Format.h"
#include "engine/net/events/EventClient.h"
#include "sandbox/World_test.h"
#include "sandbox/social/Guilds.h"
#include "sandbox/social/Mails.h"

using namespace engine;
using namespace sandbox;

namespace {

struct Watcher {  // another player's game
    EventClient link;
    std::map<std::string, JSONNode> last;
    void Listen(Sandbox& world, const std::string& name) {
        link.SetAddress(world.WebAddress());
        for (const char* event :
             {"WORLDMAP_IN", "SET_STAGE", "STAGE_IN", "STAGE_BATTLE_COMPLATE", "TIMEOUT", "CHANGE_EMBLEM"})
            link.On("GUILD_OCCUPATION_" + std::string(event), [this, event](auto& data) { last[event] = data; });
        std::string greeting = R"({"name":")" + name + R"(","uuid":")" + SignIn(world.store, name) + R"("})";
        link.On("YOUR_NAME", [this, greeting](auto&) { link.Emit("MY_NAME", greeting); });
        link.Connect();
    }
    void Say(const char* event, const std::string& json = "") {
        link.Emit("GUILD_OCCUPATION_" + std::string(event), json);
    }
};

}  // namespace

struct Territory : WithAnn {
    DateTime now = DateTime::Of(2026, 1, 12, 12);
    Watcher ann, ben;
    int hook = 0;

    void SetUp() override {
        DateTime::SetClock([this] { return now; });
        With([](Character& who, Belongings&) { who.gems = 20; });
        Guilds::Found(world.store, "Foxes", Ann());
        ann.Listen(world, "Ann");
        ben.Listen(world, "Ben");
        account = *world.store.Get<Account>("ann");
        hook = Loop::On(Loop::Phase::Receive, [this] {
            world.Poll();
            ann.link.Poll();
            ben.link.Poll();
        });
        Await([&] { return world.events.FindGuest("Ann") && world.events.FindGuest("Ben"); });
        for (Watcher* one : {&ann, &ben}) one->Say("WORLDMAP_IN");
        Await([&] { return ann.last.contains("WORLDMAP_IN") && ben.last.contains("WORLDMAP_IN"); });
    }
    void TearDown() override {
        Loop::Off(hook);
        DateTime::SetClock({});
    }
    static void Await(const std::function<bool()>& holds) { EXPECT_TRUE(Loop::WaitForNetworkAnswer(holds)); }
    std::string State(Watcher& who) {
        return who.last.contains("SET_STAGE") ? who.last["SET_STAGE"]["state"].AsText() : "";
    }
    int Pay(const char* stage) {
        return Ask("Guild/occupationUseItemAndMonsterInfo", "occupationUseItemAndMonsterInfo",
                   {{"monsterId", stage}})["retCode"]
            .AsInt();
    }
    void Enter(const char* stage) {
        ann.last.erase("STAGE_IN");
        ann.Say("STAGE_IN", "{\"stage\":" + std::string(stage) + "}");
        Await([&] { return ann.last.contains("STAGE_IN"); });
    }
};

TEST_F(Territory, WhoeverWinsAStageHoldsItUntilTheDaysEnd) {
    EXPECT_EQ(Pay("3"), -10) << "nobody has let her in";
    Enter("3");
    EXPECT_EQ(ann.last["STAGE_IN"]["retCode"].AsInt(), 1);
    Await([&] { return State(ben) == "ENTERING"; });
    EXPECT_EQ(Pay("3"), 1);
    EXPECT_EQ(Ann().gems, 15);
    EXPECT_EQ(Pay("3"), -10) << "once for each time";
    ann.Say("STAGE_IN_COMPLATE");
    Await([&] { return State(ben) == "PROGRESSING"; });
    ann.Say(
        "STAGE_BATTLE_COMPLATE",
        R"({"charData":{"BasicInfo":{"HP":"1e99","isMale":true},"EquipItems":{"WEAPON":"Steel Sword","SHIRT":"../x"}}})");
    Await([&] { return State(ben) == "COMPLEATE"; });
    const JSONNode told = ben.last["SET_STAGE"], look = told["userInfo"]["charData"];
    EXPECT_EQ(told["guildInfo"]["name"].AsText(), "Foxes");
    EXPECT_EQ(look["EquipItems"]["SHIRT"].AsText(), "empty");
    EXPECT_LT(look["BasicInfo"]["HP"].AsDouble(), 1e9);
    now = now.AddSeconds(2);
    Loop::Run(5);
    Guild guild = Guilds::Of(world.store, Ann())->first;
    guild.emblem = "guildEmblem_7";
    Guilds::Save(world.store, guild);
    now = now.AddSeconds(2);
    Await([&] { return ben.last.contains("CHANGE_EMBLEM"); });

    Enter("3");
    EXPECT_EQ(ann.last["STAGE_IN"]["retCode"].AsInt(), 0) << "it is her guild's already";
    Enter("4");
    EXPECT_EQ(Pay("4"), 1);
    EXPECT_EQ(Ann().gems, 5) << "each time dearer";
    ann.Say("STAGE_OUT");
    Await([&] { return State(ben) == "EMPTY"; });

    auto map = [&] {
        ben.last.clear();
        ben.Say("WORLDMAP_IN");
        Await([&] { return ben.last.contains("WORLDMAP_IN"); });
        return ben.last["WORLDMAP_IN"];
    };
    EXPECT_EQ(map()["endDate"].AsText(), "2026-01-12 23:48:00");
    now = DateTime::Of(2026, 1, 12, 23, 48, 30);
    Enter("4");
    EXPECT_EQ(ann.last["STAGE_IN"]["retCode"].AsInt(), 0) << "nobody pays for a fight that the break would end";
    EXPECT_EQ(map()["nextStartDate"].AsText(), "2026-01-13 00:00:00") << "the map says so, too";
    now = DateTime::Of(2026, 1, 12, 23, 51);
    EXPECT_EQ(map()["stagesInfo"][2]["state"].AsText(), "EMPTY");
    EXPECT_EQ(Mails::In(world.store, Ann(), false).size(), 1u);
    Enter("3");
    EXPECT_EQ(ann.last["STAGE_IN"]["retCode"].AsInt(), 0);
}

TEST_F(Territory, WhoeverFightsWhileTheServersBeginAnewHoldsWhatHeWins) {
    Enter("3");
    EXPECT_EQ(Pay("3"), 1);
    for (auto& [id, guest] : std::map(world.events.guests)) guest.link->Close();
    std::destroy_at(&world.events);
    std::construct_at(&world.events, world);
    Await([&] { return world.events.FindGuest("Ann") && world.events.FindGuest("Ben"); });
    for (int times = 0; times < 2; times++) {  // the second as if the first answer was lost
        ann.last.clear();
        ann.Say("STAGE_BATTLE_COMPLATE", R"({"stage":3,"charData":{}})");
        Await([&] { return ann.last.contains("STAGE_BATTLE_COMPLATE") || ann.last.contains("TIMEOUT"); });
        EXPECT_EQ(ann.last["STAGE_BATTLE_COMPLATE"]["state"].AsText(), "COMPLEATE");
    }
}

TEST_F(Territory, WhoeverGetsADeletedHoldersNameIsPaidNothing) {
    Enter("3");
    EXPECT_EQ(Pay("3"), 1);
    ann.Say("STAGE_BATTLE_COMPLATE", R"({"charData":{}})");
    Await([&] { return State(ben) == "COMPLEATE"; });
    With([](Character& next, Belongings&) { next.number = 8; });
    now = now.AddSeconds(12 * 60 * 60);
    ben.last.clear();
    ben.Say("WORLDMAP_IN");
    Await([&] { return ben.last.contains("WORLDMAP_IN"); });
    EXPECT_EQ(ben.last["WORLDMAP_IN"]["stagesInfo"][2]["state"].AsText(), "EMPTY");
    EXPECT_TRUE(Mails::In(world.store, Ann(), false).empty());
}

TEST_F(Territory, AFightThatNobodyEndsIsGivenUp) {
    Enter("4");
    now = now.AddSeconds(121);
    Await([&] { return State(ben) == "EMPTY"; });
    Await([&] { return ann.last.contains("TIMEOUT"); });
    EXPECT_EQ(Pay("4"), -10) << "she can't win there any more";
    ann.last.clear();
    ann.Say("STAGE_BATTLE_COMPLATE", "{}");
    Await([&] { return ann.last.contains("TIMEOUT"); });
    Enter("5");
    EXPECT_EQ(State(ben), "ENTERING") << "a win that came too late counts nothing";
    EXPECT_EQ(ben.last["SET_STAGE"]["stage"].AsInt(), 5);
    Enter("5");
    EXPECT_EQ(ann.last["STAGE_IN"]["retCode"].AsInt(), 1) << "nobody keeps herself out";
}
