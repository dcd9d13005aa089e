#include "sandbox/World_test.h"
#include "sandbox/flow/SamplePlayers.h"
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

TEST_F(WithAnn, AFightThatHasNoResultIsLostAsSoonAsItsPlayerComesBack) {
    auto ask = [&](const char* script, const char* root) { return Ask(script, root, {{"type", "0"}, {"judg", "1"}}); };
    auto own = [&] { return ask("Arena/renew_ArenaPlayerInfo", "arena_playerInfo")["ArenaPlayerInfo"]; };
    auto comeBack = [&] { ask("LoadPlayerData_SP/Player_Basic/renew_Character_Basic_Info", "Character_Basic_Info"); };
    int lost = 0, rating = own()["PersonBattle_Score"].AsInt();
    for (auto [script, root] :
         {std::pair("Arena/renew_ArenaStart", "arenaStart"), {"Arena/renew_ArenaRandomAi", "arena_random_ai"}}) {
        ask(script, root);
        EXPECT_EQ(own()["PersonBattle_Defeat"].AsInt(), lost++) << "it goes on";
        for (int i = 0; i < 2; i++) comeBack();
        EXPECT_EQ(own()["PersonBattle_Defeat"].AsInt(), lost);
        EXPECT_EQ(own()["PersonBattle_Score"].AsInt(), rating -= 15);
    }
    int free = own()["freeCount"].AsInt();
    ask("Arena/renew_ArenaStart", "arenaStart");
    ask("Arena/renew_ArenaPlayerClear", "arenaClear");
    EXPECT_EQ(own()["freeCount"].AsInt(), free - 1) << "its result costs nothing more";
    EXPECT_EQ(own()["PersonBattle_Score"].AsInt(), rating + 25);
    comeBack();
    EXPECT_EQ(own()["PersonBattle_Defeat"].AsInt(), lost);
    Ask("Arena/renew_ArenaStart", "arenaStart", {{"type", "0"}, {"paid", "1"}});
    EXPECT_EQ(own()["freeCount"].AsInt(), free - 2) << "no fight was begun whose ticket could be used";
}

TEST_F(WithAnn, AFightThatWaitsWhileAnotherIsFoughtIsPaidForOnce) {
    auto ask = [&](const char* script, const char* root) { return Ask(script, root, {{"type", "0"}, {"judg", "1"}}); };
    int free = ask("Arena/renew_ArenaRandomAi", "arena_random_ai")["freeCount"].AsInt();
    Ask("DayDungen/DayDungen_UseTicket", "DayDungen_UseTicket", {});
    EXPECT_EQ(ask("Arena/renew_ArenaPlayerClear", "arenaClear")["freeCount"].AsInt(), free);
    EXPECT_EQ(ask("Arena/renew_ArenaPlayerClear", "arenaClear")["freeCount"].AsInt(), free - 1) << "another one is not";
}

TEST_F(WithAnn, NobodyMeetsADeletedCharacter) {
    auto asBob = [&, uuid = SignIn(world.store, "Bob")](const char* script) {
        world.game.Answer({"POST", script, {{"uuid", uuid}, {"chargen", "0"}}});
    };
    auto met = [&] {
        std::set<std::string> names;
        for (int fight = 0; fight < 4; fight++)
            names.insert(
                Ask("Arena/renew_ArenaRandomAi", "arena_random_ai", {{"type", "0"}})["random_ai"][0]["Player_Name"]
                    .AsText());
        return names;
    };
    Counters counters;
    counters["arenaTickets"] = 9;
    counters.Save(world.store, Ann());
    asBob("Arena/renew_ArenaPlayerInfo");
    EXPECT_TRUE(met().contains("Bob"));
    asBob("DeleteCharacter/renew_DeleteChar");
    EXPECT_FALSE(met().contains("Bob"));
}

TEST_F(WithAnn, EqualsStandManyBlowsOfEachOtherAndNobodyElseMore) {
    account = *SamplePlayers::CreateAccount(world.store, SamplePlayers::DeviceIdOf("rich"));
    Players::NewUuid(world.store, account);
    auto blows = [&](const char* script, const char* root, const char* players, const char* type = "0") {
        auto own = Ask(script, root, {{"type", type}, {"judg", "1"}, {"players", players}})["CharacterStat"];
        double blow = (own["ATKmin"].AsDouble() + own["ATK"].AsDouble()) / 2 - own["DEF2"].AsDouble();
        return own["HP"].AsDouble() / blow;
    };
    double usual = blows("Arena/renew_ArenaStart", "arenaStart", "0");
    EXPECT_TRUE(usual > 0 && usual < 5) << usual;
    EXPECT_GT(blows("Arena/renew_ArenaStart", "arenaStart", "1"), 15);
    EXPECT_EQ(blows("Arena/renew_ArenaPlayerClear", "arenaClear", "1"), usual);
    EXPECT_GT(blows("Arena/renew_ArenaStart", "arenaStart", "1", "2"), 30) << "in teams three strike one";
}

TEST_F(WithAnn, EachKindOfMatchHasOpponentsOfItsOwnStrength) {
    auto rival = Villagers::All(world.store)[0];
    auto hurts = [&](const char* mode) {
        Ask("Arena/renew_ArenaMyRanking", "myRank", {{"type", mode}});
        auto stat =
            Ask("LoadPlayerData_SP/Player_Basic/renew_Character_Basic_Info", "Character_Basic_Info",
                {{"idnum", std::to_string(rival.number)}, {"isMine", "0"}, {"name", rival.name}})["CharacterStat"];
        return stat["ATK"].AsDouble();
    };
    double alone = hurts("0"), withCompanions = hurts("1"), inTeams = hurts("2");
    EXPECT_LT(alone, inTeams);
    EXPECT_LT(inTeams, withCompanions);
    EXPECT_EQ(hurts("0"), alone);
}
