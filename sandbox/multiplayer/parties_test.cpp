// Tests parties with connections to the servers, but without a running game: what players may do, and what they are
// told.
#include "sandbox/multiplayer/Parties.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/core/Loop.h"
#include "engine/data/Format.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "sandbox/World_test.h"
#include "sandbox/battle/stage/PaidStage.h"
#include "sandbox/battle/stage/PartyStart.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/modes/Entry.h"
#include "sandbox/social/Mails.h"

using namespace engine;
using namespace sandbox;

namespace {

struct Player {
    EventClient link;
    std::string name;
    std::vector<std::string> heard;
    std::map<std::string, JSONNode> last;

    explicit Player(std::string own) : name(std::move(own)) {}
    void Say(const char* event, const std::string& json = "") { link.Emit(event, json); }
    bool Heard(const std::string& event) {
        auto found = std::find(heard.begin(), heard.end(), event);
        if (found == heard.end()) return false;
        heard.erase(found);
        return true;
    }
};

}  // namespace

struct PartiesTest : testing::Test {
    Sandbox world;
    Player ann{"Ann"}, ben{"Ben"}, cleo{"Cleo"};
    int hook = 0;

    explicit PartiesTest(const std::string& folder = "") : world(folder) {}
    void SetUp() override {
        int number = 0;
        for (Player* player : {&ann, &ben, &cleo}) {
            Character character;
            character.name = player->name;
            character.number = ++number;
            character.level = 8 + number * 2;
            character.stage = 10 * number;
            character.stamina = 20 + number;
            character.staminaAt = 1ll << 40;
            Account account;
            account.id = player->name;
            account.number = 100 + number;
            world.store.Put(player->name + "/0", character);
            world.store.Put(player->name, account);
            world.store.Put(player->name, NameOwner{player->name + "/0"});
            player->link.SetAddress(world.WebAddress());
            for (const char* event : {"PARTY_CREATE",
                                      "PARTY_CREATE_FAIL",
                                      "PARTY_GET_LIST",
                                      "PARTY_INVITE",
                                      "PARTY_INVITE_FAIL",
                                      "PARTY_INVITE_OK",
                                      "PARTY_INVITE_OK_FAIL",
                                      "PARTY_JOIN",
                                      "PARTY_JOIN_FAIL",
                                      "PARTY_JOIN_CANCEL",
                                      "PARTY_JOIN_OK",
                                      "PARTY_GET_JOIN_WAITING_LIST",
                                      "PARTY_KICK_MEMBER",
                                      "PARTY_MANDATE",
                                      "PARTY_LEAVE",
                                      "PARTY_GO_WORLDMAP",
                                      "PARTY_STAGE_START",
                                      "PARTY_DAYDUNGEON_START",
                                      "PARTY_WROLDMAP_CONTROL",
                                      "PARTY_COMEBACK",
                                      "PARTY_COOPERATIVEMISSION_COMPLATE",
                                      "PARTY_COOPERATIVEMISSION_CHOICE",
                                      "PARTY_COOPERATIVEMISSION_ENDCHOICE",
                                      "PARTY_COOPERATIVEMISSION_RESULT",
                                      "PARTY_DATA",
                                      "PARTY_CHANGE_MAXSTAGE"})
                player->link.On(event, [player, event](const JSONNode& data) {
                    player->heard.push_back(event);
                    player->last[event] = data;
                });
            player->link.On("YOUR_NAME", [player, uuid = SignIn(world.store, player->name)](const JSONNode&) {
                player->Say("MY_NAME", "{\"name\":\"" + player->name + "\",\"uuid\":\"" + uuid + "\"}");
            });
            player->link.Connect();
        }
        hook = Loop::On(Loop::Phase::Receive, [this] {
            world.Poll();
            for (Player* player : {&ann, &ben, &cleo}) player->link.Poll();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));  // the time to reconnect runs by the real clock
        });
        for (Player* player : {&ann, &ben, &cleo}) Hears(*player, "PARTY_DATA");
    }
    void TearDown() override { Loop::Off(hook); }
    void Hears(Player& player, const std::string& event) {
        EXPECT_TRUE(Loop::WaitForNetworkAnswer([&] { return player.Heard(event); })) << player.name << " " << event;
    }
    std::string Members(Player& player, const char* event) {
        return player.last[event]["party"]["partyMembers"].ToString();
    }
    void Together() {
        ann.Say("PARTY_CREATE", R"({"partyName":"Foxes","type":1,"dungeonType":0,"pass":"den","maxMember":3})");
        Hears(ann, "PARTY_CREATE");
        ben.Say("PARTY_JOIN", R"({"partyId":1,"pass":"den"})");
        Hears(ann, "PARTY_JOIN");
        ann.Say("PARTY_JOIN_OK", R"({"userName":"Ben"})");
        Hears(ben, "PARTY_JOIN_OK");
        Hears(ann, "PARTY_JOIN_OK");
    }
};

TEST_F(PartiesTest, FormByWishesAndInvitations) {
    for (auto [name, why] : {std::pair("F", "Party names are 2 to 12 letters long."),
                             {"Foxes/1", "Party names can't contain symbols like / or <."},
                             {"Fox@den", "Party names can't contain symbols like / or <."},
                             {"<b>Foxes", "Party names can't contain symbols like / or <."}}) {
        ann.Say("PARTY_CREATE", std::string(R"({"partyName":")") + name + R"(","maxMember":3})");
        Hears(ann, "PARTY_CREATE_FAIL");
        EXPECT_EQ(ann.last["PARTY_CREATE_FAIL"]["message"].AsText(), why);
    }
    ben.Say("PARTY_INVITE_OK", R"({"partyId":-1,"inviter":"Ann"})");  // nobody has invited him
    Hears(ben, "PARTY_INVITE_OK_FAIL");
    Together();
    EXPECT_EQ(Members(ben, "PARTY_JOIN_OK"), "[Ann,Ben]");
    cleo.Say("PARTY_JOIN", R"({"partyId":1,"pass":"den"})");
    cleo.Say("PARTY_JOIN_CANCEL", R"({"partyId":1})");
    Hears(ann, "PARTY_GET_JOIN_WAITING_LIST");  // so that she lets in nobody who has cancelled his request
    EXPECT_EQ(ann.last["PARTY_GET_JOIN_WAITING_LIST"]["waitingList"].Count(), 0);
    cleo.Say("PARTY_JOIN", R"({"partyId":1,"pass":"den"})");
    cleo.Say("PARTY_CREATE", R"({"partyName":"DailyDungeon","maxMember":3})");
    Hears(cleo, "PARTY_CREATE");
    Hears(ann, "PARTY_GET_JOIN_WAITING_LIST");
    EXPECT_EQ(ann.last["PARTY_GET_JOIN_WAITING_LIST"]["waitingList"].Count(), 0);
    cleo.Say("PARTY_LEAVE");
    EXPECT_EQ(ben.last["PARTY_JOIN_OK"]["party"]["maxStage"].AsInt(), 10);  // the lowest of the two members' stages
    cleo.Say("PARTY_JOIN", R"({"partyId":1,"pass":"burrow"})");
    Hears(cleo, "PARTY_JOIN_FAIL");
    ben.Say("PARTY_INVITE", R"({"targetName":"Cleo"})");  // he is not the leader
    Hears(ben, "PARTY_INVITE_FAIL");
    ann.Say("PARTY_INVITE", R"({"targetName":"Cleo"})");
    Hears(cleo, "PARTY_INVITE");
    cleo.Say("PARTY_INVITE_OK", R"({"partyId":1,"inviter":"Ann"})");
    Hears(ben, "PARTY_INVITE_OK");
    EXPECT_EQ(Members(ben, "PARTY_INVITE_OK"), "[Ann,Ben,Cleo]");
    cleo.Say("PARTY_LEAVE");
    Hears(ann, "PARTY_LEAVE");
    ann.Say("PARTY_INVITE", R"({"targetName":"Cleo"})");
    Hears(cleo, "PARTY_INVITE");
    ann.Say("PARTY_LEAVE");
    Hears(ann, "PARTY_LEAVE");
    cleo.Say("PARTY_INVITE_OK", R"({"partyId":1,"inviter":"Ann"})");
    Hears(cleo, "PARTY_INVITE_OK_FAIL");
    // The party is Ben's now.
    EXPECT_EQ(cleo.last["PARTY_INVITE_OK_FAIL"]["message"].AsText(), "This invitation has expired.");
}

TEST_F(PartiesTest, WhoInviteEachOtherAreTogetherWhoeverAcceptsFirst) {
    ann.Say("PARTY_INVITE", R"({"targetName":"Ben"})");
    ben.Say("PARTY_INVITE", R"({"targetName":"Ann"})");
    Hears(ann, "PARTY_INVITE");
    Hears(ben, "PARTY_INVITE");
    ann.Say("PARTY_INVITE_OK", R"({"partyId":-1,"inviter":"Ben"})");
    Hears(ann, "PARTY_INVITE_OK");
    Hears(ben, "PARTY_INVITE_OK");
    ben.Say("PARTY_INVITE_OK", R"({"partyId":-1,"inviter":"Ann"})");
    Hears(ben, "PARTY_INVITE_OK");  // the same answer again, no refusal
    EXPECT_EQ(Members(ben, "PARTY_INVITE_OK"), "[Ben,Ann]");
}

TEST_F(PartiesTest, WhoAcceptsOnceTheOthersHaveGoneToTheMapFollowsThem) {
    Together();
    for (bool isGone : {true, false}) {
        ann.Say("PARTY_INVITE", R"({"targetName":"Cleo"})");
        Hears(cleo, "PARTY_INVITE");
        if (isGone) {
            ann.Say("PARTY_GO_WORLDMAP", R"({"stage":-1})");
            Hears(ben, "PARTY_GO_WORLDMAP");
        } else {
            ann.Say("PARTY_WROLDMAP_CONTROL", R"({"action":5})");
            Hears(ben, "PARTY_WROLDMAP_CONTROL");
        }
        cleo.Say("PARTY_INVITE_OK", R"({"partyId":1,"inviter":"Ann"})");
        Hears(cleo, "PARTY_INVITE_OK");
        if (isGone) Hears(cleo, "PARTY_GO_WORLDMAP");
        cleo.Say("PARTY_LEAVE");
        Hears(cleo, "PARTY_LEAVE");
    }
    EXPECT_FALSE(cleo.Heard("PARTY_GO_WORLDMAP"));  // the others are home again, so nobody calls her to the map
}

TEST_F(PartiesTest, WhoIsAloneInAPartyCanBeInvited) {
    ann.Say("PARTY_INVITE", R"({"targetName":"Ben"})");
    Hears(ben, "PARTY_INVITE");
    ben.Say("PARTY_INVITE_OK", R"({"partyId":-1,"inviter":"Ann"})");
    Hears(ann, "PARTY_INVITE_OK");
    cleo.Say("PARTY_INVITE", R"({"targetName":"Ben"})");
    Hears(cleo, "PARTY_INVITE_FAIL");
    ann.Say("PARTY_LEAVE");
    Hears(ben, "PARTY_LEAVE");
    ben.heard.clear();
    ann.heard.clear();
    ann.Say("PARTY_INVITE", R"({"targetName":"Ben"})");
    Hears(ben, "PARTY_INVITE");
    ben.Say("PARTY_INVITE_OK", R"({"partyId":-1,"inviter":"Ann"})");
    Hears(ben, "PARTY_INVITE_OK");
    EXPECT_EQ(Members(ben, "PARTY_INVITE_OK"), "[Ann,Ben]");
    EXPECT_EQ(Parties::Of(world.events).all.size(), 1u);
}

TEST_F(PartiesTest, TheTemplesAreListedForAllServers) {
    world.events.FindGuest("Ben")->notes["server"] = "2";
    ann.Say("PARTY_CREATE", R"({"partyName":"Foxes","dungeonType":0,"maxMember":3})");
    cleo.Say("PARTY_CREATE", R"({"partyName":"Hares","dungeonType":2,"maxMember":3})");
    Hears(ann, "PARTY_CREATE");
    Hears(cleo, "PARTY_CREATE");
    for (int kind : {0, 2}) {
        ben.Say("PARTY_GET_LIST", "{\"dungeonType\":" + std::to_string(kind) + "}");
        Hears(ben, "PARTY_GET_LIST");
        EXPECT_EQ(ben.last["PARTY_GET_LIST"]["partyList"].Count(), kind ? 1 : 0);
    }
}

TEST_F(PartiesTest, OnlyTheLeaderLeads) {
    Together();
    ben.Say("PARTY_KICK_MEMBER", R"({"target":"Ann"})");
    ben.Say("PARTY_STAGE_START", R"({"stage":3,"roomName":"Foxes_stage_0"})");
    ann.Say("PARTY_STAGE_START", R"({"stage":3,"roomName":"Foxes_stage_0"})");
    Hears(ben, "PARTY_STAGE_START");
    EXPECT_EQ(ben.last["PARTY_STAGE_START"]["stamina"].AsInt(), 22);  // Ben's own stamina, not Ann's
    EXPECT_FALSE(ann.Heard("PARTY_STAGE_START") || ann.Heard("PARTY_KICK_MEMBER"));
    ben.Say("PARTY_COMEBACK", R"({"stage":3})");
    Hears(ben, "PARTY_COMEBACK");
    EXPECT_EQ(ben.last["PARTY_COMEBACK"]["retCode"].AsInt(), 1);
    ann.Say("PARTY_DAYDUNGEON_START", R"({"stage":3,"roomName":"Foxes_DailyDungeon_0","free":{"Ben":99}})");
    Hears(ben, "PARTY_DAYDUNGEON_START");
    EXPECT_EQ(ben.last["PARTY_DAYDUNGEON_START"]["free"].AsInt(), 1) << "as it is stored";
    ann.Say("PARTY_STAGE_START", R"({"stage":3,"roomName":"Foxes_stage_0"})");
    Hears(ben, "PARTY_STAGE_START");
    auto& leads = world.rooms.core.leadsParty;
    EXPECT_TRUE(leads("Foxes_stage_0", "Ann") && !leads("Foxes_stage_0", "Ben") && !leads("Hares_stage_0", "Ann"));
    const std::string number = std::to_string(Parties::Of(world.events).PartyOf("Ann")->number);
    EXPECT_TRUE(leads("PartyRoom:" + number, "Ann") && !leads("PartyRoom:1" + number, "Ann"));

    ann.Say("PARTY_STAGE_START", R"({"stage":3,"roomName":"All:Channel1"})");
    Hears(ben, "PARTY_STAGE_START");
    EXPECT_FALSE(leads("All:Channel1", "Ann")) << "she could remove everybody's character from the village";
    ann.Say("PARTY_STAGE_START", R"({"stage":3,"roomName":"Foxes_stage_0"})");
    Hears(ben, "PARTY_STAGE_START");

    ann.Say("PARTY_MANDATE", R"({"target":"Ben"})");
    Hears(ann, "PARTY_MANDATE");
    EXPECT_TRUE(leads("Foxes_stage_0", "Ben") && !leads("Foxes_stage_0", "Ann"));
    ann.Say("PARTY_LEAVE");
    Hears(ann, "PARTY_LEAVE");
    Hears(ben, "PARTY_LEAVE");
    EXPECT_EQ(Members(ben, "PARTY_LEAVE"), "[Ben]");
    Hears(ben, "PARTY_CHANGE_MAXSTAGE");  // Ann, who has left, had reached fewer stages
    EXPECT_EQ(ben.last["PARTY_CHANGE_MAXSTAGE"]["maxStage"].AsInt(), 20);
}

// A party that began with an invitation has its name in the leader's language, so its rooms do, too.
TEST_F(PartiesTest, OnlyMembersEnterTheirRooms) {
    Together();
    std::map<std::string, RoomClient> games;
    for (const char* name : {"Ann", "Ben", "Cleo"}) {
        games[name].SetTransportMaker(LocalTransportMaker(world.rooms.core));
        games[name].SetLocalName(name, SignIn(world.store, name));
        games[name].Connect("0.1");
    }
    auto poll = [&] {
        for (int i = 0; i < 3; i++)
            for (auto& [name, game] : games) game.Poll();
    };
    for (const char* room :
         {"PartyRoom:1", "Foxes_stage_0", "Ann's party_stage_1", "Nhóm của Ann_Temple_0", "Ann+Ben"}) {
        for (const char* name : {"Ann", "Cleo", "Ben"}) {
            poll();
            games[name].JoinOrCreate(room, {});
        }
        poll();
        EXPECT_EQ(world.rooms.core.PlayersIn(room), (std::vector<std::string>{"Ann", "Ben"})) << room;
        for (auto& [name, game] : games) game.Leave();
    }
    poll();
    games["Cleo"].JoinOrCreate("PartyRoom:2", {});
    poll();
    EXPECT_EQ(world.rooms.core.PlayersIn("PartyRoom:2").size(), 0u) << "there is no such party yet";
}

TEST_F(PartiesTest, ALostLinkKeepsItsPlaceForAWhile) {
    Together();
    double before = Parties::disconnectGraceSeconds;
    Parties::disconnectGraceSeconds = .3;
    ann.link.Close();
    Hears(ben, "PARTY_LEAVE");
    EXPECT_EQ(ben.last["PARTY_LEAVE"]["party"]["master"].AsText(), "Ben");
    ann.heard.clear();
    ann.link.Connect();
    Hears(ann, "PARTY_DATA");
    EXPECT_TRUE(ann.last["PARTY_DATA"]["party"].IsNull());
    Parties::disconnectGraceSeconds = before;
}

TEST_F(PartiesTest, WhoeverGetsADeletedLeadersNameDoesNotLead) {
    Together();
    ann.link.Close();
    Loop::Run(5);
    world.game.Answer(
        {"POST", "DeleteCharacter/renew_DeleteChar", {{"uuid", SignIn(world.store, "Ann")}, {"chargen", "0"}}});
    EXPECT_FALSE(Parties::Of(world.events).PartyOf("Ann"));
    Hears(ben, "PARTY_LEAVE");
    EXPECT_EQ(Members(ben, "PARTY_LEAVE"), "[Ben]");
}

TEST_F(PartiesTest, WhoAsksWhileItsLeadersLineIsAwayIsReadOfOnceItIsBack) {
    Together();
    ann.link.Close();
    EXPECT_TRUE(
        Loop::WaitForNetworkAnswer([&] { return Parties::Of(world.events).disconnectedSince.contains("Ann"); }));
    cleo.Say("PARTY_JOIN", R"({"partyId":1,"pass":"den"})");
    Hears(cleo, "PARTY_JOIN");
    ann.link.Connect();
    Hears(ann, "PARTY_JOIN");
}

TEST_F(PartiesTest, WhoeverComesToLeadHearsWhoAsks) {
    Together();
    cleo.Say("PARTY_JOIN", R"({"partyId":1,"pass":"den"})");
    Hears(ann, "PARTY_JOIN");
    ann.Say("PARTY_MANDATE", R"({"target":"Ben"})");
    Hears(ben, "PARTY_MANDATE");
    Hears(ben, "PARTY_JOIN");
    ben.Say("PARTY_LEAVE");
    Hears(ann, "PARTY_LEAVE");
    Hears(ann, "PARTY_JOIN");
    ann.Say("PARTY_LEAVE");
    Hears(cleo, "PARTY_JOIN_CANCEL");
    EXPECT_EQ(cleo.last["PARTY_JOIN_CANCEL"]["partyJoinList"].Count(), 0);
}

TEST_F(PartiesTest, WhoLeadsOnceHeIsBackIsNotSentWhereTheLastLeaderWent) {
    Together();
    ben.link.Close();
    EXPECT_TRUE(
        Loop::WaitForNetworkAnswer([&] { return Parties::Of(world.events).disconnectedSince.contains("Ben"); }));
    ann.Say("PARTY_WROLDMAP_CONTROL", R"({"action":9,"value":0})");
    ann.Say("PARTY_LEAVE");
    Hears(ann, "PARTY_LEAVE");
    ben.heard.clear();
    ben.link.Connect();
    Hears(ben, "PARTY_DATA");
    EXPECT_EQ(ben.last["PARTY_DATA"]["party"]["master"].AsText(), "Ben");
    ben.Say("PARTY_DATA");  // the answer comes after all other messages
    Hears(ben, "PARTY_DATA");
    EXPECT_FALSE(ben.Heard("PARTY_WROLDMAP_CONTROL"));
}

TEST_F(PartiesTest, WhoseLineIsAwayThroughoutAFightGetsBackWhatHePaid) {
    Together();
    ben.link.Close();
    EXPECT_TRUE(
        Loop::WaitForNetworkAnswer([&] { return Parties::Of(world.events).disconnectedSince.contains("Ben"); }));
    auto letters = [&](const char* key) { return Mails::In(world.store, *world.store.Get<Character>(key), false); };
    auto post = [&](const char* script, const char* who, const std::string& stage) {
        return world.game.Answer({"POST", script, {{"uuid", SignIn(world.store, who)}, {"stage", stage}}}).body;
    };
    constexpr const char* pays = "UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina_Party";
    // a fee in the format of older servers, which is never given back
    world.store.Put("1", PartyFee{.paid = {{{Stamina, 1}}}});
    post(pays, "Ann", "0");                      // Ann pays, but starts no fight
    for (std::string stage : {"0", "1", "2"}) {  // each fight begins while Ben is away
        post(pays, "Ann", stage);
        ann.Say("PARTY_STAGE_START", Format(R"({"stage":{0},"roomName":"Foxes_stage_0"})", stage));
        EXPECT_TRUE(Loop::WaitForNetworkAnswer(
            [&] { return Parties::Of(world.events).PartyOf("Ann")->stage == ParseInt(stage); }));
        // Ben reaches this fight
        if (stage == "1") post("MonsterSpawn/SpawnMonsterPerStage/renew_midSpawn_Monster", "Ben", "2");
    }
    ann.Say("PARTY_WROLDMAP_CONTROL", R"({"action":9,"value":0})");
    EXPECT_TRUE(Loop::WaitForNetworkAnswer([&] { return letters("Ben/0").size() == 3; }));
    EXPECT_EQ(world.store.Get<Character>("Ben/0")->stamina, 22 - 4);
    for (auto& letter : letters("Ben/0")) EXPECT_EQ(letter.parcel.amounts.at(0).count, 1);
    EXPECT_TRUE(letters("Ann/0").empty());
    for (auto [stage, code] : {std::pair("1", -10), {"2", 1}, {"3", -10}})  // this script counts stages from 1
        EXPECT_EQ(JSONNode::Parse(post("Generate_Items/DropSystem/renew_DropZone", "Ben", stage))["DropZone"]["retCode"]
                      .AsInt(),
                  code)
            << "he wins only where he was: " << stage;
}

TEST_F(PartiesTest, WhoHasWonAStageIsNotCalledThereAgain) {
    Together();
    RoomClient game;  // Ann's, which stays at the results
    game.SetTransportMaker(LocalTransportMaker(world.rooms.core));
    game.SetLocalName("Ann", SignIn(world.store, "Ann"));
    game.Connect("0.1");
    for (int i = 0; i < 3; i++) game.Poll();
    game.JoinOrCreate("Foxes_stage_0", {});
    for (int i = 0; i < 3; i++) game.Poll();
    ann.Say("PARTY_STAGE_START", R"({"stage":1,"roomName":"Foxes_stage_0"})");
    Hears(ben, "PARTY_STAGE_START");
    for (bool hasWon : {false, true}) {
        if (hasWon)
            world.store.Remove<PaidStage>("2");
        else
            world.store.Put("2", PaidStage{1});
        ben.link.Close();
        EXPECT_TRUE(
            Loop::WaitForNetworkAnswer([&] { return Parties::Of(world.events).disconnectedSince.contains("Ben"); }));
        ben.heard.clear();
        ben.link.Connect();
        Hears(ben, "PARTY_DATA");
        ben.Say("PARTY_DATA");  // the answer comes after all other messages
        Hears(ben, "PARTY_DATA");
        EXPECT_EQ(ben.Heard("PARTY_STAGE_START"), !hasWon);
    }
}

TEST_F(PartiesTest, OutlastServersThatFall) {
    Together();
    ann.Say("PARTY_STAGE_START", R"({"stage":3,"roomName":"Foxes_stage_0"})");
    Hears(ben, "PARTY_STAGE_START");
    Loop::Run(2);
    Parties next(world.events);  // reads the parties from the same data, as restarted servers do
    ASSERT_TRUE(next.PartyOf("Ben"));
    EXPECT_EQ(next.PartyOf("Ben")->Leader(), "Ann");
    EXPECT_EQ(next.PartyOf("Ben")->room, "Foxes_stage_0");
    EXPECT_TRUE(next.disconnectedSince.contains("Ann"));
    EXPECT_NE(next.PartyOf("Ben")->password, "den") << "as anybody could read it in the data";
}

TEST_F(PartiesTest, OfAMissionEachTakesOneCardAndWhoHasPaidItsReward) {
    Together();
    DateTime::SetClock([] { return DateTime::Of(2020, 1, 1); });
    Entry::Begin(world.store, *world.store.Get<Character>("Ann/0"), "temple", 2);
    DateTime::SetClock({});
    ann.Say("PARTY_COOPERATIVEMISSION_COMPLATE");  // no mission was begun
    Hears(ann, "PARTY_COOPERATIVEMISSION_COMPLATE");
    EXPECT_EQ(ann.last["PARTY_COOPERATIVEMISSION_COMPLATE"]["retCode"].AsInt(), -2);
    ann.Say("PARTY_COOPERATIVEMISSION", R"({"action":1,"idx":2,"value":"Foxes_Temple_0/2"})");
    Party& party = *Parties::Of(world.events).PartyOf("Ann");
    EXPECT_TRUE(Loop::WaitForNetworkAnswer([&] { return party.mission == 2; }));
    EXPECT_EQ(party.missionStartTime, 0) << "the way there does not count";
    world.game.Answer({"POST",
                       "MonsterSpawn/SpawnMonsterPerStage/cooperativeMissionSpawn",
                       {{"uuid", SignIn(world.store, "Ann")}, {"idx", "2"}, {"partyCount", "2"}}});
    EXPECT_GT(party.missionStartTime, Parties::Now());
    for (int time = 0; time < 2; time++) {  // nobody has paid for the second mission
        ann.Say("PARTY_COOPERATIVEMISSION", R"({"action":1,"idx":2,"value":"Foxes_Temple_0/2"})");
        ann.Say("PARTY_COOPERATIVEMISSION_COMPLATE");
        Hears(ben, "PARTY_COOPERATIVEMISSION_COMPLATE");
    }
    for (Player* player : {&ann, &ben}) player->Say("PARTY_COOPERATIVEMISSION_CHOICE", R"({"id":4})");
    Hears(ben, "PARTY_COOPERATIVEMISSION_CHOICE");
    Hears(ben, "PARTY_COOPERATIVEMISSION_CHOICE");
    Hears(ann, "PARTY_COOPERATIVEMISSION_CHOICE");
    Player& late = ben.last["PARTY_COOPERATIVEMISSION_CHOICE"]["retCode"].AsInt() == -1 ? ben : ann;
    late.Say("PARTY_COOPERATIVEMISSION_CHOICE", R"({"id":5})");
    Hears(ann, "PARTY_COOPERATIVEMISSION_RESULT");
    Hears(ben, "PARTY_COOPERATIVEMISSION_RESULT");
    auto found = [&](const char* key) {
        return Belongings::Of(world.store, *world.store.Get<Character>(key)).materials.size();
    };
    EXPECT_EQ(found("Ann/0"), 1u);
    EXPECT_EQ(found("Ben/0"), 0u);
    auto feats = [&](const char* key) {
        return Counters::Of(world.store, *world.store.Get<Character>(key))["temples"];
    };
    EXPECT_EQ(feats("Ann/0"), 1);
    EXPECT_EQ(feats("Ben/0"), 0);
}

TEST_F(PartiesTest, WhoLeavesWhileTheCardsLieThereStillGetsOne) {
    Together();
    auto character = [&](Player& player) { return *Players::FindByName(world.store, player.name); };
    DateTime::SetClock([] { return DateTime::Of(2020, 1, 1); });
    for (Player* player : {&ann, &ben}) Entry::Begin(world.store, character(*player), "temple", 2);
    DateTime::SetClock({});
    ann.Say("PARTY_COOPERATIVEMISSION", R"({"action":1,"idx":2,"value":"Foxes_Temple_0/2"})");
    ann.Say("PARTY_COOPERATIVEMISSION_COMPLATE");
    Hears(ben, "PARTY_COOPERATIVEMISSION_COMPLATE");
    ben.Say("PARTY_LEAVE");
    Hears(ben, "PARTY_LEAVE");
    Hears(ann, "PARTY_LEAVE");  // that Ben has left
    EXPECT_EQ(ann.last["PARTY_COOPERATIVEMISSION_CHOICE"]["item"]["name"].AsText(), ben.name) << "the card is taken";
    ann.Say("PARTY_LEAVE");
    Hears(ann, "PARTY_LEAVE");
    for (Player* player : {&ann, &ben})
        EXPECT_EQ(Belongings::Of(world.store, character(*player)).materials.size(), 1u) << player->name;
}

struct KeptParties : OwnFolder, PartiesTest {
    KeptParties() : PartiesTest(path) {}
};

TEST_F(KeptParties, AFullDiskCostsNobodyHisCard) {
    Together();
    auto character = [&](Player& player) { return *Players::FindByName(world.store, player.name); };
    DateTime::SetClock([] { return DateTime::Of(2020, 1, 1); });
    for (Player* player : {&ann, &ben}) Entry::Begin(world.store, character(*player), "temple", 2);
    DateTime::SetClock({});
    ann.Say("PARTY_COOPERATIVEMISSION", R"({"action":1,"idx":2,"value":"Foxes_Temple_0/2"})");
    EXPECT_TRUE(Loop::WaitForNetworkAnswer([&] { return Parties::Of(world.events).PartyOf("Ann")->mission == 2; }));
    std::string errors;
    auto watcher = SetLogWatcher([&](bool, std::string_view line) {
        errors += line;
        return false;
    });
    auto fails = [&](const char* what) {
        errors.clear();
        return Loop::WaitForNetworkAnswer([&] { return errors.find(what) != errors.npos; });
    };
    {
        FullDisk full;
        ann.Say("PARTY_COOPERATIVEMISSION_COMPLATE");
        EXPECT_TRUE(fails("_COMPLATE"));
    }
    ann.Say("PARTY_COOPERATIVEMISSION_COMPLATE");  // games repeat the event until they get an answer
    Hears(ann, "PARTY_COOPERATIVEMISSION_COMPLATE");
    Hears(ben, "PARTY_COOPERATIVEMISSION_COMPLATE");
    {
        FullDisk full;
        ann.Say("PARTY_COOPERATIVEMISSION_CHOICE", R"({"id":1})");
        ben.Say("PARTY_COOPERATIVEMISSION_CHOICE", R"({"id":2})");
        EXPECT_TRUE(fails("_CHOICE") && fails("parties") && fails("parties"));
        EXPECT_FALSE(ann.Heard("PARTY_COOPERATIVEMISSION_ENDCHOICE"));
    }
    for (Player* player : {&ann, &ben}) {
        Hears(*player, "PARTY_COOPERATIVEMISSION_ENDCHOICE");
        Hears(*player, "PARTY_COOPERATIVEMISSION_RESULT");
        EXPECT_EQ(Belongings::Of(world.store, character(*player)).materials.size(), 1u);
        EXPECT_EQ(Counters::Of(world.store, character(*player))["temples"], 1);
    }
    SetLogWatcher(watcher);
}
