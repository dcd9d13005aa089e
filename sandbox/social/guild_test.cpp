// Tests guilds: two accounts found, join, lead and leave one.
#include "sandbox/World_test.h"
#include "sandbox/social/Guilds.h"
#include "sandbox/social/Others.h"

using namespace sandbox;
using engine::JSONNode;

namespace {
// What "retCode" says. The server refuses with the negative ones.
enum Code {
    Done = 1,
    AlreadyAttended = -59,
    LeftLately = -604,
    NotAllowed = -610,
    AlreadyApplied = -612,
    InAnotherGuild = -618,
    HasOtherMembers = -621,
    BadName = -622
};
}  // namespace

struct GuildCalls : WithAnn {
    Account other{.id = "bo", .number = 2};
    GuildCalls() {
        Character bo{.name = "Bo", .number = 8};
        Begin(world.store, bo);
        world.store.Put(bo.name, NameOwner{Players::Key(other, 0)});
        Players::NewUuid(world.store, other);
        Players::Save(world.store, other, bo);
        With([](Character& ann, Belongings&) {
            ann.level = 20;
            ann.gold = 5'000;
            ann.gems = 900;
        });
    }
    JSONNode AsBo(const char* script, const char* root, Form form = {}) {
        std::swap(account, other);
        JSONNode answer = Ask(script, root, std::move(form));
        std::swap(account, other);
        return answer;
    }
    double Attack(const char* name) { return Players::FindByName(world.store, name)->gains[std::size_t(Gain::Attack)]; }
    int AnnJoins(int guild) {
        Form form{{"option", "JOIN"}, {"guildId", std::to_string(guild)}};
        return Ask("Guild/guildJoinAndOut", "guildJoinAndOut", form)["retCode"].AsInt();
    }
    int BoJoins(int guild) {
        Form form{{"option", "JOIN"}, {"guildId", std::to_string(guild)}};
        return AsBo("Guild/guildJoinAndOut", "guildJoinAndOut", form)["retCode"].AsInt();
    }
};

TEST_F(GuildCalls, AnApplicantBecomesMasterAndBuffsFollowTheGuild) {
    int id = Ask("Guild/guildCreate", "guildCreate",
                 {{"guildName", "Foxes"},
                  {"introduce", "We <3\n\ntea"},
                  {"emblem", "guildEmblem_2"},
                  {"joinType", "0"}})["guildId"]
                 .AsInt();
    EXPECT_EQ(Ann().gold, 0);
    JSONNode found = AsBo("Guild/guildList", "guildList", {{"guildName", "fox"}})["list"];
    ASSERT_EQ(found.Count(), 1);
    EXPECT_EQ(found[0]["masterName"].AsText(), "Ann");
    EXPECT_EQ(found[0]["introduce"].AsText(), "We <3 tea");
    EXPECT_EQ(BoJoins(id), Done);
    EXPECT_EQ(BoJoins(id), AlreadyApplied);
    JSONNode waiting = Ask("Guild/guildWaitingListAndAction", "guildWaitingListAndAction", {})["list"];
    ASSERT_EQ(waiting.Count(), 1);
    Ask("Guild/guildWaitingListAndAction", "guildWaitingListAndAction",
        {{"option", "JOIN"}, {"waitingNum", waiting[0]["waitingNum"].AsText()}});
    EXPECT_EQ(AsBo("Guild/guildInfo", "guildInfo")["playersInfo"].Count(), 2);

    double before = Attack("Bo");
    Ask("Guild/guildDiaDonation", "guildDiaDonation", {{"dia", "500"}});
    Deal::forcedLuck = 1;
    JSONNode bought = Ask("Guild/guildBuyBuff", "guildBuyBuff", {{"type", "1"}, {"id", "1"}});
    EXPECT_EQ(bought["success"].AsInt(), 1);
    EXPECT_EQ(bought["guildDia"].AsInt(), 0);
    for (const char* name : {"Ann", "Bo"}) EXPECT_NEAR(Attack(name), before + .02, 1e-9) << name;

    Form out{{"option", "OUT"}};
    EXPECT_EQ(Ask("Guild/guildJoinAndOut", "guildJoinAndOut", out)["retCode"].AsInt(), HasOtherMembers);
    Ask("Guild/guildChangeRole", "guildChangeRole", {{"targetId", "2"}, {"targetGen", "0"}, {"role", "1"}});
    EXPECT_EQ(Ask("Guild/guildBuyBuff", "guildBuyBuff", {{"type", "1"}, {"id", "1"}})["retCode"].AsInt(), NotAllowed);
    EXPECT_EQ(Ask("Guild/guildJoinAndOut", "guildJoinAndOut", out)["retCode"].AsInt(), Done);
    EXPECT_NEAR(Attack("Ann"), before, 1e-9);
    for (int other : {id, 1}) EXPECT_EQ(AnnJoins(other), LeftLately) << "for seven days";
}

TEST_F(GuildCalls, AFullGuildTakesOnlyWhatItCanHold) {
    Form form{{"guildName", "Foxes"}, {"emblem", "guildEmblem_2"}, {"joinType", "1"}};
    Ask("Guild/guildCreate", "guildCreate", form);
    constexpr int much = 700'000'000;
    for (int left : {0, 0, 100'000'000}) {
        With([](Character& ann, Belongings&) { ann.gems = much; });
        Ask("Guild/guildDiaDonation", "guildDiaDonation", {{"dia", std::to_string(much)}});
        EXPECT_EQ(Ann().gems, left);
    }
}

TEST_F(GuildCalls, WhoHasFoundAnotherGuildMeanwhileCannotBeLetIn) {
    Form form{{"guildName", "Foxes"}, {"emblem", "guildEmblem_2"}, {"joinType", "0"}};
    int id = Ask("Guild/guildCreate", "guildCreate", form)["guildId"].AsInt();
    ASSERT_EQ(BoJoins(id), Done);
    auto waiting = [&](Form wish = {}) {
        return Ask("Guild/guildWaitingListAndAction", "guildWaitingListAndAction", std::move(wish));
    };
    std::string applicant = waiting()["list"][0]["waitingNum"].AsText();
    Character bo = *Players::FindByName(world.store, "Bo");
    Guild owls = Guilds::Found(world.store, "Owls", *Players::FindByName(world.store, "Emberly"));
    Guilds::Join(world.store, owls, bo);
    EXPECT_EQ(waiting({{"option", "JOIN"}, {"waitingNum", applicant}})["retCode"].AsInt(), InAnotherGuild);

    owls.ofVillagers = false;
    Guilds::Save(world.store, owls);
    AsBo("Guild/guildJoinAndOut", "guildJoinAndOut", {{"option", "OUT"}});
    EXPECT_EQ(waiting()["list"].Count(), 0) << "for seven days";
}

TEST_F(GuildCalls, OneAttendsOnceADayInWhateverGuild) {
    auto attend = [&] { return Ask("Guild/guildAttendance", "guildAttendance", {})["retCode"].AsInt(); };
    EXPECT_EQ(AnnJoins(1), Done);
    EXPECT_EQ(attend(), Done);
    Ask("Guild/guildJoinAndOut", "guildJoinAndOut", {{"option", "OUT"}});
    EXPECT_EQ(AnnJoins(2), Done) << "the villagers' guilds may be left for another";
    EXPECT_EQ(attend(), AlreadyAttended);
}

TEST_F(GuildCalls, ACharactersFirstDayBringsItsGuildNothing) {
    int id = Guilds::Found(world.store, "Foxes", Ann()).id;
    for (int days : {1, 2}) {
        With([&](Character& ann, Belongings&) { ann.days = days; });
        auto counters = Counters::Of(world.store, Ann());
        counters[Guilds::attended] = 0;
        counters.Save(world.store, Ann());
        Ask("Guild/guildAttendance", "guildAttendance", {});
        EXPECT_EQ(world.store.Get<Guild>(std::to_string(id))->points, days == 1 ? 0 : 10);
    }
}

TEST_F(GuildCalls, RivalsAreThoseOfTheSameServer) {
    other.server = 2;
    Character cy{.name = "Cy", .number = 9, .made = true};
    world.store.Put(cy.name, NameOwner{Players::Key(other, 0)});
    Players::Save(world.store, other, cy);
    auto knows = [&](const Character& who, const char* name) {
        return std::ranges::count(Others::CharactersOnSameServer(world.store, who), name, &Character::name);
    };
    EXPECT_TRUE(knows(Ann(), "Ann") && knows(Ann(), "Bo") && knows(Ann(), "Emberly"));
    EXPECT_FALSE(knows(Ann(), "Cy") || knows(cy, "Ann"));
    EXPECT_TRUE(knows(cy, "Cy") && knows(cy, "Emberly"));
}

TEST_F(GuildCalls, WhoIsDeletedLeavesItsGuildAndFriends) {
    for (const char* name : {" Foxes", "Foxes ", "   ", "<b>Foxes"})
        EXPECT_EQ(Ask("Guild/guildCreate", "guildCreate", {{"guildName", name}, {"emblem", "guildEmblem_2"}})["retCode"]
                      .AsInt(),
                  BadName);
    int id = Ask("Guild/guildCreate", "guildCreate",
                 {{"guildName", "Foxes"}, {"emblem", "guildEmblem_2"}, {"joinType", "1"}})["guildId"]
                 .AsInt();
    ASSERT_EQ(BoJoins(id), Done);
    GuildAllies allies{.allies = {"Foxes"}};
    world.store.Put("1", allies);  // "1" is the first guild of the invented characters
    Ask("Friends/renew_AddFriends", "addFriend", {{"friendname", "Bo"}});
    ASSERT_EQ(
        AsBo("Friends/renew_AcceptFriends", "acceptFriend", {{"getfriend", "Ann"}, {"type", "0"}})["retCode"].AsInt(),
        Done);

    EXPECT_EQ(Ask("DeleteCharacter/renew_DeleteChar", "deleteChar", {{"chargen", "0"}})["retCode"].AsInt(), Done);
    EXPECT_EQ(AsBo("Friends/renew_PlayerFriendsList", "friendList")["friendList"].Count(), 0);
    JSONNode guild = AsBo("Guild/guildInfo", "guildInfo");
    EXPECT_EQ(guild["playersInfo"].Count(), 1);
    EXPECT_EQ(guild["info"]["masterName"].AsText(), "Bo");
    EXPECT_EQ(AsBo("Guild/guildJoinAndOut", "guildJoinAndOut", {{"option", "OUT"}})["retCode"].AsInt(), Done);
    EXPECT_FALSE(world.store.Get<Guild>(std::to_string(id)));
    EXPECT_TRUE(world.store.Get<GuildAllies>("1")->allies.empty());
}
