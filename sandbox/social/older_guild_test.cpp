// The guild scripts for older games.
#include "sandbox/World_test.h"
#include "sandbox/social/Guilds.h"

using namespace sandbox;

namespace {
// What "retCode" says. The server refuses with the negative ones.
enum Code {
    Done = 1,
    Joined = 2,
    Applied = 3,
    WrongRequest = -10,
    AlreadyInGuild = -77,
    AlreadyApplied = -78,
    LeftLately = -79,
    NoAccess = -88,
    NotEnoughGold = -90
};
enum class JoinWay { ByApplication, AtOnce };
}  // namespace

struct OlderGuilds : WithAnn {
    std::string bob;  // the "uuid" with which he has signed in
    Character Bob() { return *Players::FindByName(world.store, "Bob"); }
    std::string Of(const Character& who) {
        auto guild = Guilds::Of(world.store, who);
        return guild ? guild->first.name : "";
    }
    OlderGuilds() {
        bob = SignIn(world.store, "Bob");
        With([](Character& ann, Belongings&) {
            ann.gold = 100'000;
            ann.level = 20;
        });
    }
    int CodeOf(const char* script, const char* root, Form form) {
        return Ask(script, root, std::move(form))["retCode"].AsInt();
    }
    int CodeOfBob(const char* script, const char* root, Form form) {
        std::swap(account.uuid, bob);
        int code = CodeOf(script, root, std::move(form));
        std::swap(account.uuid, bob);
        return code;
    }
    void Found(JoinWay way) {
        EXPECT_EQ(CodeOf("Guild/Management/renew_Make_New_Guild", "makeGuild",
                         {{"guild_Name", "Foxes"}, {"binaryData", "3"}, {"join_way", std::to_string(int(way))}}),
                  Done);
    }
    int Join() { return CodeOfBob("Guild/Management/renew_Join_Guild_Player", "joinGuild", {{"guild_Name", "Foxes"}}); }
};

TEST_F(OlderGuilds, AGuildIsFoundedJoinedLedAndLeft) {
    Found(JoinWay::AtOnce);
    auto told = Ask("Guild/Management/renew_Get_Guild_Information", "getGuildInfo", {{"guild_Name", "Foxes"}});
    EXPECT_EQ(told["guildInformation"]["Guild_Master_Name"].AsText(), "Ann");
    EXPECT_EQ(told["guildInformation"]["Guild_Binary_Data"].AsText(), "3");
    EXPECT_EQ(Join(), Joined);
    EXPECT_EQ(Join(), AlreadyInGuild);
    auto people = Ask("Guild/Management/renew_Get_Guild_PlayerList", "guildPlayerList", {{"guild_Name", "Foxes"}});
    auto second = people["PlayerList"][1];
    EXPECT_EQ(second["Guild_Player_Position"].AsInt(), 8);
    Form who{{"guild_delayPlayerIdnum", second["Guild_Player_CharID"].AsText()},
             {"guild_delayPlayerChargen", "0"},
             {"guild_Position", "9"}};
    EXPECT_EQ(CodeOfBob("Guild/Management/renew_Change_Guild_Position", "changeGuildPosition", who), NoAccess);
    EXPECT_EQ(CodeOf("Guild/Management/renew_Change_Guild_Position", "changeGuildPosition", who), Done);
    EXPECT_EQ(Guilds::Of(world.store, Bob())->second.role, Guilds::SubMaster);
    EXPECT_EQ(CodeOfBob("Guild/Management/renew_Out_Player_Guild", "outPlayerGuild", {}), Done);
    EXPECT_EQ(Of(Bob()), "");
    EXPECT_EQ(Join(), LeftLately);
}

TEST_F(OlderGuilds, WhoAppliesIsLetIn) {
    Found(JoinWay::ByApplication);
    EXPECT_EQ(Join(), Applied);
    EXPECT_EQ(Join(), AlreadyApplied);
    auto one = Ask("Guild/Management/renew_Get_Guild_Limit_PlayerList", "getGuildLimit", {})["Limit_PlayerLists"][0];
    EXPECT_EQ(one["Guild_PlayerCharacterName"].AsText(), "Bob");
    EXPECT_EQ(CodeOf("Guild/Management/renew_Join_Limit_Accept_Guild_Player", "joinLimitGuild",
                     {{"guild_accept", "1"},
                      {"guild_delayPlayerIdnum", one["Guild_Player_CharID"].AsText()},
                      {"guild_delayPlayerChargen", "0"}}),
              Done);
    EXPECT_EQ(Of(Bob()), "Foxes");
}

TEST_F(OlderGuilds, FundsAreGivenAndSharedOnceAndOnlyWhatIsThere) {
    Found(JoinWay::AtOnce);
    Join();
    auto give = [&](const char* gold) {
        return CodeOf("Guild/PublicGold/renew_Donate_Guild_Gold", "donateGuildGold", {{"target_Gold", gold}});
    };
    auto share = [&](const char* each) {
        return CodeOf("Guild/PublicGold/renew_Divide_Guild_Gold", "getGuildHaveGold", {{"target_Gold", each}});
    };
    std::int64_t before = Ann().gold;
    EXPECT_EQ(give("-1000"), WrongRequest);
    EXPECT_EQ(give("1000"), Done);
    EXPECT_EQ(Ann().gold, before - 1000);
    EXPECT_EQ(share("501"), NotEnoughGold);
    EXPECT_EQ(share("500"), Done);
    EXPECT_EQ(Ann().gold, before - 500);
    EXPECT_EQ(share("1"), NotEnoughGold);
    auto shareInPlainWords = [&](std::string uuid) {
        Form form{{"uuid", uuid}, {"target_Gold", "500"}};
        return world.game.Answer({"POST", "Guild/PublicGold/Divide_Guild_Gold", form}).body;
    };
    constexpr const char *shared = "0", *notEnough = "3", *noAccess = "4";
    EXPECT_EQ(shareInPlainWords(account.uuid), notEnough);
    EXPECT_EQ(shareInPlainWords(bob), noAccess);
    give("1000");
    EXPECT_EQ(shareInPlainWords(account.uuid), shared);
}

TEST_F(OlderGuilds, AnEmblemThatTheyLackOutlastsTheirChanges) {
    Found(JoinWay::AtOnce);
    auto guild = *Guilds::Of(world.store, Ann());
    guild.first.emblem = "guildEmblem_7";
    Guilds::Save(world.store, guild.first);
    auto change = [&](const char* emblem) {
        CodeOf("Guild/Management/Modify_Guild_Information", "modifyGuild", {{"binaryData", emblem}, {"join_way", "0"}});
        return Guilds::Of(world.store, Ann())->first.emblem;
    };
    EXPECT_EQ(change("2"), "guildEmblem_7") << "it is told as 2";
    EXPECT_EQ(change("3"), "guildEmblem_3");
}

TEST_F(OlderGuilds, TwoGuildsBecomeAlliesAndPart) {
    Found(JoinWay::AtOnce);
    Guilds::Found(world.store, "Hedgehogs", Bob());
    enum Master { AnnOfTheFoxes, BobOfTheHedgehogs };
    auto ask = [&](Master who, const char* what, const char* root) {
        std::string script = std::string("Guild/Alliance_Condition/renew_") + what + "_Guild_Alliance";
        Form form{{"other_guild_Name", who == AnnOfTheFoxes ? "Hedgehogs" : "Foxes"}, {"guild_Alliance_Status", "1"}};
        return who == AnnOfTheFoxes ? CodeOf(script.c_str(), root, form) : CodeOfBob(script.c_str(), root, form);
    };
    auto allies = [&] {
        return Ask("Guild/Management/renew_Get_Guild_Information", "getGuildInfo",
                   {{"guild_Name", "Hedgehogs"}})["guildAllianceInformation"]
            .Count();
    };
    EXPECT_EQ(ask(BobOfTheHedgehogs, "Accept", "acceptGuildAlliance"), NoAccess) << "nobody has asked";
    EXPECT_EQ(ask(AnnOfTheFoxes, "Join", "joinGuildAlliance"), Done);
    EXPECT_EQ(ask(BobOfTheHedgehogs, "Accept", "acceptGuildAlliance"), Done);
    EXPECT_EQ(allies(), 1);
    EXPECT_EQ(ask(AnnOfTheFoxes, "Release", "releaseGuildAlliance"), Done);
    EXPECT_EQ(allies(), 0);
}
