// Tests the queue for the fight against a single boss, and the gold for it.
#include "engine/data/Format.h"
#include "sandbox/World_test.h"

using namespace sandbox;

namespace {

struct SingleBoss : WithAnn {
    std::int64_t seconds = 0;
    SingleBoss() {
        engine::DateTime::SetClock(
            [this, start = engine::DateTime::Now()] { return start.AddSeconds(double(seconds)); });
    }
    ~SingleBoss() override { engine::DateTime::SetClock({}); }
    std::string Says(const std::string& uuid, const char* script, Form form = {}) {
        form.insert(form.begin(), {"uuid", uuid});
        return world.game.Answer({"POST", std::string("BossRaid/") + script, form}).body;
    }
};

}  // namespace

TEST_F(SingleBoss, WhoWaitsLongEnoughGoesWithWhoeverIsThere) {
    std::string ben = SignIn(world.store, "Ben"), ann = account.uuid;
    auto waits = [&](const std::string& who, const char* leave = "0") {
        return Says(who, "BossRaidReadyToMatch", {{"uniqueValue", "1001:Liar:99:1:2:48213+"}, {"addOrDelete", leave}});
    };
    for (; seconds < 9; seconds++) EXPECT_EQ(waits(ann), "0");
    EXPECT_EQ(waits(ben), "0");
    EXPECT_EQ(waits(ann), "0");
    seconds += 1;
    std::string queue = waits(ann);
    EXPECT_EQ(queue, waits(ben));
    EXPECT_NE(queue.find(":Ann:"), queue.npos);
    EXPECT_NE(queue.find(":Ben:"), queue.npos) << "whatever the game calls him";
    EXPECT_EQ(Says(ann, "BossRaidGetTimeToStart"), "15");
    EXPECT_EQ(Says(ann, "BossRaidStartToMatch"), "0") << "Ben has not pressed start";
    seconds += 15;
    EXPECT_EQ(Says(ben, "BossRaidStartToMatch"), "0") << "Ann searches again";
    seconds -= 15;
    std::string room = Says(ben, "BossRaidStartToMatch");
    EXPECT_TRUE(room == "1@Ann+Ben" || room == "1@Ben+Ann") << room;
    EXPECT_EQ(Says(ann, "BossRaidStartToMatch"), room);

    EXPECT_EQ(waits(ann), "0") << "a search begins anew";
    waits(ann, "1");
    seconds += 20;
    EXPECT_EQ(waits(ben).find("Ann"), std::string::npos) << "she has left the queue";

    waits(ann);
    for (int i = 0; i < 10; i++, seconds++) EXPECT_EQ(waits(ben), "0");
    std::string alone = waits(ben);
    EXPECT_TRUE(alone.starts_with("1@")) << alone;
    EXPECT_EQ(alone.find("Ann"), std::string::npos) << "called away by her party, she asks no more";
    seconds += 15;
    EXPECT_EQ(Says(ben, "BossRaidStartToMatch"), "1@Ben") << "nobody else has to be in time";
}

TEST_F(SingleBoss, WhoeverComesJoinsATeamThatHasNotStarted) {
    std::string ann = account.uuid;
    auto waits = [&](const std::string& who) {
        return Says(who, "BossRaidReadyToMatch", {{"uniqueValue", "1001:Liar:99:1:2:48213+"}, {"addOrDelete", "0"}});
    };
    for (; seconds < 10; seconds++) waits(ann);
    EXPECT_TRUE(waits(ann).starts_with("1@"));
    std::vector<std::string> friends;
    for (const char* name : {"Ben", "Cid", "Dot"}) {
        seconds += 4;
        EXPECT_EQ(Says(ann, "BossRaidGetTimeToStart"), "11");
        for (auto& one : friends) waits(one);
        std::string uuid = friends.emplace_back(SignIn(world.store, name));
        std::string team = waits(uuid);
        EXPECT_NE(team.find(std::string(":") + name + ":"), team.npos);
        EXPECT_EQ(waits(ann), team);
        EXPECT_EQ(Says(ann, "BossRaidGetTimeToStart"), "15");
        EXPECT_EQ(Says(ann, "BossRaidStartToMatch"), "0") << name << " has not pressed start";
    }
    std::string late = SignIn(world.store, "Eve");
    EXPECT_EQ(waits(late), "0") << "four are enough";
    EXPECT_EQ(Says(friends[0], "BossRaidStartToMatch"), "0");
    EXPECT_EQ(Says(friends[1], "BossRaidStartToMatch"), "0");
    std::string room = Says(friends[2], "BossRaidStartToMatch");
    EXPECT_TRUE(room.starts_with("1@")) << room;
    EXPECT_EQ(waits(late), "0") << "the fight's room would not let her in";
    EXPECT_EQ(waits(ann), "0") << "the others have gone ahead, and not left her alone";
    EXPECT_EQ(Says(ann, "BossRaidStartToMatch"), room);
}

TEST_F(SingleBoss, EachFightPaysOnce) {
    auto end = [&] {
        return Says(account.uuid, "BossRaidEndBattle",
                    {{"uniqueValue", "1001:Ann:10:1:2:48213+"}, {"battleStatus", "0"}});
    };
    EXPECT_EQ(end(), "-2");
    Says(account.uuid, "BossRaidBestInfo");  // as before each fight; this begins none
    EXPECT_EQ(end(), "-2");
    Says(account.uuid, "BossRaidBestInfo", {{"room", "Ann+Ben"}});
    auto before = Ann().gold;
    EXPECT_TRUE(end().starts_with("0,"));
    auto after = Ann().gold;
    EXPECT_GT(after, before);
    EXPECT_EQ(end(), "-2");
    EXPECT_EQ(Ann().gold, after);
}

TEST_F(SingleBoss, WhoeverMakesHimHeIsTheLeadersMatch) {
    std::string ben = SignIn(world.store, "Ben");
    auto strength = [&](const std::string& who, const char* room) {
        return Says(who, "BossRaidBestInfo", {{"room", room}});
    };
    std::string forBeginners = strength(ben, "Ben+Ann");
    With([](Character& ann, Belongings&) { ann.level = 60; });
    EXPECT_EQ(strength(ben, "Ben+Ann"), forBeginners);
    EXPECT_EQ(strength(account.uuid, "Ben+Ann"), forBeginners);
    EXPECT_NE(strength(ben, "Ann+Ben"), forBeginners);
}
