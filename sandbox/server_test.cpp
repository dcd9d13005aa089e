#include <filesystem>

#include "engine/data/Files.h"
#include "sandbox/World_test.h"

using namespace sandbox;

// Uses a small source tree of its own, as other tests use the real one at the same time.
TEST(Content, IsPackedOnlyWhenItHasChanged) {
    namespace fs = std::filesystem;
    std::string tree = fs::temp_directory_path() / "treeXXXXXX";
    ASSERT_TRUE(mkdtemp(tree.data()));
    for (const char* folder : {"/tools", "/content/bundles", "/game/panels"}) fs::create_directories(tree + folder);
    fs::copy(fs::path(engine::Files::ContentFolder()).parent_path() / "tools/pack", tree + "/tools");
    engine::Files::Write(tree + "/sandbox/tables/places.json", R"({"MapInfo":[[]]})");
    engine::Files::Write(tree + "/sandbox/tables/making.json", "[]");
    engine::Files::Write(tree + "/game/panels/one.ui", "panel OnePanel");
    engine::Files::Write(tree + "/game/panels/two.ui", "panel TwoPanel");

    struct Start {
        int version;
        fs::file_time_type packed;
    };
    auto start = [&] {
        int version = ContentServer(tree).Version("uiprefabbundle");
        return Start{version, fs::last_write_time(tree + "/build/bundles/versions.json")};
    };
    Start first = start(), second = start();
    EXPECT_EQ(second.packed, first.packed);
    engine::Files::Write(tree + "/game/panels/two.ui", "panel TwoPanel 400x240");
    Start changed = start();
    EXPECT_NE(changed.version, first.version);
    engine::Files::Remove(tree + "/game/panels/two.ui");
    Start deleted = start();
    EXPECT_NE(deleted.version, changed.version);
    EXPECT_EQ(start().packed, deleted.packed);
}

// A game that missed an answer repeats the request with the same number.
TEST_F(WithAnn, ARepeatedRequestHearsTheSameInPlainTextToo) {
    auto ask = [&](const char* request) {
        return world.game
            .Answer({"POST",
                     "Leaderboard/Version2/Character_PointsAndReward",
                     {{"uuid", account.uuid}, {"request", request}, {"idnum", "1"}, {"chargen", "0"}}})
            .body;
    };
    EXPECT_EQ(ask("a"), "0#0");
    With([](Character& ann, Belongings&) { ann.stars = {3, 3, 3, 3}; });
    EXPECT_EQ(ask("a"), "0#0");
    EXPECT_EQ(ask("b"), "12#0");
}

TEST_F(WithAnn, TwoPhonesOfOneAccountEachPayOnce) {
    constexpr int price = 100;
    With([](Character& ann, Belongings&) { ann.gems = 10 * price; });
    auto buy = [&](const std::string& uuid, const char* request) {
        world.game.Answer({"POST",
                           "ItemMall_SP/BuyItem/buyItem",
                           {{"uuid", uuid}, {"prodId", "24"}, {"count", "1"}, {"request", request}}});
        return 10 * price - Ann().gems;
    };
    auto renewed = [&](const std::string& uuid) {
        auto answer = world.game.Answer({"POST", "Login/ChangeUUID", {{"uuid", uuid}}});
        return engine::JSONNode::Parse(answer.body)["changeUUID"]["uuid"].AsText();
    };
    std::string first = account.uuid, second = Players::NewUuid(world.store, account);
    first = renewed(first);
    EXPECT_EQ(buy(first, "a"), price);
    EXPECT_EQ(buy(second, "b"), 2 * price);
    EXPECT_EQ(buy(first, "a"), 2 * price) << "it never got its answer";
    std::string next = renewed(second);
    EXPECT_EQ(renewed(second), next) << "nor did the other, which asks for its new id again";
    EXPECT_EQ(buy(next, "b"), 2 * price);
}
