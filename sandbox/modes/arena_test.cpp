#include "sandbox/World_test.h"
#include "sandbox/flow/Villagers.h"

using namespace sandbox;

TEST_F(WithAnn, TheArenasListOfFriendsHoldsFriendsOnly) {
    auto ask = [&](const std::string& uuid, const char* script, Form form) {
        form.insert(form.begin(), {"uuid", uuid});
        return world.game.Answer({"POST", script, form});
    };
    for (const char* name : {"Bob", "Cid"}) {
        std::string uuid = SignIn(world.store, name);
        ask(uuid, "Arena/renew_ArenaPlayerInfo", {});
        if (std::string_view(name) == "Bob") ask(uuid, "Friends/renew_AddFriends", {{"friendname", "Ann"}});
    }
    Ask("Friends/renew_AddFriends", "addFriend", {{"friendname", "Bob"}});
    auto names = [&](const char* friends) {
        std::set<std::string> all;
        auto list = Ask("Arena/renew_ArenaRanking", "arena_ranking",
                        {{"type", "0"}, {"min", "1"}, {"max", "99"}, {"isfriend", friends}})["rankingList"];
        for (int i = 0; i < list.Count(); i++) all.insert(list[i]["Player_Name"].AsText());
        return all;
    };
    auto all = names("0");
    EXPECT_TRUE(all.contains("Ann") && all.contains("Bob") && all.contains("Cid"));
    for (auto& villager : Villagers::All(world.store))
        EXPECT_TRUE(all.contains(villager.name)) << "they fight there, too";
    EXPECT_EQ(names("1"), (std::set<std::string>{"Ann", "Bob"}));
}
