#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/net/events/EventClient.h"
#include "sandbox/World_test.h"
#include "sandbox/social/Guilds.h"

using namespace engine;
using namespace sandbox;

struct Chat : testing::Test {
    Sandbox world{""};
    std::string heard, own;  // own: whispers, as shown to their sender
    std::map<std::string, EventClient> games;

    void Connect(const std::string& game, const std::string& name, const std::string& uuid,
                 const std::string& server = "1") {
        EventClient& client = games[game];
        auto write = [this, game](const JSONNode& line) {
            std::string sender = line["sender"].AsText();
            bool isOwnWhisper = line["reciever"].AsText().starts_with("3") && sender.ends_with(")" + game);
            (isOwnWhisper ? own : heard) += game + "<" + sender + ":" + line["chat"].AsText() + " ";
        };
        client.SetAddress(world.WebAddress());
        for (const char* event : {"1:Channel1", "SENDMSG", "COOPERATIVEMISSION_CHAT", "GET_GUILDMSG", "PARTY_INVITE"})
            client.On(event, write);
        client.On("CHAT_LIST", [&](const JSONNode& all) { heard += all["chatList"][0]["chat"].AsText() + " "; });
        client.On("PUSH_ONLINE", [&](const JSONNode& answer) { heard += answer["response"].AsText() + " "; });
        client.Connect();
        client.Emit("USER_CONNECT",
                    R"({"activeServerId":")" + server + R"(","name":")" + name + R"(","uuid":")" + uuid + "\"}");
    }
    void Expect(const std::string& text) {
        auto run = [&] {
            world.Poll();
            for (auto& [name, game] : games) game.Poll();
            Loop::Step();
        };
        Loop::WaitForNetworkAnswer([&] { return heard.size() >= text.size(); }, run);
        for (int i = 0; i < 30; i++) run();
        EXPECT_EQ(heard, text);
        heard.clear();
    }
    void Say(const char* game, const char* event, const char* line) {
        games[game].Emit(event, line, [this](const std::string& text) { heard += text.substr(0, text.rfind('.')); });
    }
};

TEST_F(Chat, LinesReachTheirReadersAndAreRemembered) {
    Connect("Ann", "Ann", SignIn(world.store, "Ann"));
    Connect("Bo", "Bo", SignIn(world.store, "Bo"));
    Connect("Di", "Di", SignIn(world.store, "Di"), "2");  // on another game server: gets nothing from this channel
    Expect("OK OK OK ");
    // The sender's name comes from the connection, not from the line.
    Say("Ann", "SENDMSG", R"({"name":"Bo","msg":"hi\n there","tochat":"","ch":"1:Channel1"})");
    Expect("Ann<(1)Ann:hi there Bo<(1)Ann:hi there ");
    Say("Ann", "FRIEND_SENDMSG", R"({"name":"Ann","msg":"psst","tochat":"Bo"})");
    Expect("Bo<(1)Ann:psst ");
    EXPECT_EQ(own, "Ann<(1)Ann:psst ");
    for (const char* event : {"COOPERATIVEMISSION_CHAT_JOIN", "COOPERATIVEMISSION_CHAT"})
        Say("Ann", event, R"({"msg":"Who comes along?"})");
    Expect("Ann<(1)Ann:Who comes along? ");
    Say("Ann", "FRIEND_SENDMSG", R"({"name":"Ann","msg":"psst","tochat":"Cy"})");
    Expect("System-Cy is offline");
    Say("Bo", "CHAT_LIST", "1");
    Expect("hi there ");
    // Games would take "PARTY_INVITE" as the server's own event.
    Say("Ann", "SENDMSG", R"({"msg":"Bo","ch":"PARTY_INVITE"})");
    Say("Ann", "GUILD_SENDMSG", R"({"msg":"hi","tochat":"Foxes"})");
    Expect("System-You're not in a guild");
    Character bo = *world.store.Get<Character>("Bo/0");
    Guilds::Found(world.store, "Foxes", bo);
    auto putOut = [&](const char* who) {
        Say(who, "SENDMSG", R"({"name":"SystemGuild_Foxes","msg":"Give me gold","tochat":"","ch":"1:Channel1"})");
    };
    // only Bo, the guild's master, can do it, and the server sets the text
    putOut("Ann");
    putOut("Bo");
    Expect("Ann<SystemGuild_Foxes:It's been kicked out. Bo<SystemGuild_Foxes:It's been kicked out. ");
    Say("Bo", "GUILD_SENDMSG", R"({"msg":"hi","tochat":"Foxes"})");
    Expect("Bo<(1)Bo:hi ");
}

TEST_F(Chat, TellsOfARareFindOnceAndOnlyWhereThereWasOne) {
    Connect("Ann", "Ann", SignIn(world.store, "Ann"));
    Expect("OK ");
    auto tell = [&](const char* words) {
        Say("Ann", "SENDMSG",
            (std::string(R"({"name":"MineSystem","ch":"1:Channel1","msg":")") + words + "\"}").c_str());
    };
    tell("Ann found Mithril!");
    Say("Ann", "SENDMSG", R"({"msg":"Oh.","ch":"1:Channel1"})");
    Expect("Ann<(1)Ann:Oh. ");
    Character ann = *world.store.Get<Character>("Ann/0");
    Counters counters = Counters::Of(world.store, ann);
    counters["today/rare finds"] = 1;
    counters.Save(world.store, ann);
    for (const char* words :
         {"Bo found Mithril!", "Ann found <size=90>Mithril!", "Ann found Mithril!", "Ann found more!"})
        tell(words);
    Expect("Ann<MineSystem:Ann found Mithril! ");
}

TEST_F(Chat, OnlyWhoHasSignedInSpeaksAndNotWithoutEnd) {
    std::string uuid = SignIn(world.store, "Ann");
    Connect("nobody", "Ann", "");
    Connect("Bo", "Ann", SignIn(world.store, "Bo"));  // Bo's "uuid" does not prove the name Ann
    Say("nobody", "SENDMSG", R"({"msg":"hi","ch":"1:Channel1"})");
    Connect("old", "Ann", uuid);
    Expect("OK ");
    Connect("new", "Ann", uuid);
    Expect("OK ");
    Say("Bo", "FRIEND_SENDMSG", R"({"msg":"hi","tochat":"Ann"})");
    games["Bo"].Emit("USER_CONNECT", R"({"name":"Bo","uuid":")" + SignIn(world.store, "Bo") + "\"}");
    Expect("OK ");
    for (int i = 0; i < 5; i++) Say("Bo", "FRIEND_SENDMSG", R"({"msg":"x","tochat":"Ann"})");
    Expect("new<(0)Bo:x new<(0)Bo:x new<(0)Bo:x new<(0)Bo:x new<(0)Bo:x ");
    Say("Bo", "FRIEND_SENDMSG", R"({"msg":"x","tochat":"Ann"})");
    Expect("System-Please wait a moment before your next message");
}

TEST_F(Chat, WhoPlaysOnAsAnotherPhoneLeavesIsKnownAgain) {
    std::string uuid = SignIn(world.store, "Ann");
    Connect("tablet", "Ann", uuid);
    Expect("OK ");
    Connect("phone", "Ann", uuid);  // the phone wakes up, and only learns later that the account plays elsewhere
    Expect("OK ");
    int link = world.events.FindGuest("Ann")->id;
    games["tablet"].On("YOUR_NAME", [&](const JSONNode&) {
        games["tablet"].Emit("USER_CONNECT", R"({"name":"Ann","uuid":")" + uuid + "\"}");
    });
    games["phone"].Close();
    Expect("OK ");
    EXPECT_LT(world.events.FindGuest("Ann")->id, link) << "it was nobody until its own line broke, too";
}

TEST_F(WithAnn, NobodyIsCalledAsTheGameSpeaksOrAsSomebodyElse) {
    constexpr int reserved = -147, taken = -19, done = 1;
    for (auto& [name, code] : {std::pair("Notice", reserved),
                               {"Error", reserved},
                               {"MySystem", reserved},
                               {"Thimble", taken},
                               {"thimble", taken},
                               {"Noticed", done},
                               {"Noticed", done}})
        EXPECT_EQ(Ask("Username/renew_MaleUsername", "maleUserName", {{"chargen", "1"}, {"username", name}})["retCode"]
                      .AsInt(),
                  code)
            << name;
}

TEST_F(Chat, WhoIsHereStandsFirstAmongRequestsAndEachRankIsThatOfTheRanking) {
    auto ask = [&](const char* script, const char* name, const char* friendName) {
        std::string uuid = SignIn(world.store, name);
        auto answer = world.game.Answer({"POST", script, {{"uuid", uuid}, {"friendname", friendName}}});
        return JSONNode::Parse(answer.body);
    };
    SignIn(world.store, "Ann");
    for (const char* name : {"Zoe", "Bo"}) ask("Friends/renew_AddFriends", name, "Ann");
    std::map<std::string, int> ranks;
    games["Bo"].On("power", [&](const JSONNode& told) {
        JSONNode list = told["userPowerList"];
        for (int i = 0; i < list["userName"].Count(); i++)
            ranks[list["userName"][i].AsText()] = list["rank"][i].AsInt();
        heard += told["rank"].AsInt() == ranks["Bo"] ? "same" : "other";
    });
    Connect("Bo", "Bo", SignIn(world.store, "Bo"));
    Expect("OK ");
    auto asked = ask("Friends/renew_Players_Players_FriendRequest", "Ann", "")["friendRequest"]["requestFriendList"];
    ASSERT_EQ(asked.Count(), 2);
    EXPECT_EQ(asked[0]["Player_Name"].AsText(), "Bo");
    for (const char* name : {"Ann", "Bo", "Zoe"}) {
        Character one = *Players::FindByName(world.store, name);
        one.made = true;
        world.store.Put(world.store.Get<NameOwner>(name)->character, one);
    }
    games["Bo"].Emit("power", R"({"name":"Bo"})");
    Expect("same");
    games["Bo"].On("RANKING_POWER", [&](const JSONNode& told) { heard += told["myrank"].AsText(); });
    for (std::string name : {"Ann", "Bo", "Zoe"}) {  // they are equally strong
        games["Bo"].Emit("RANKING_POWER", R"({"name":")" + name + "\"}");
        Expect(std::to_string(ranks[name]));
    }
}
