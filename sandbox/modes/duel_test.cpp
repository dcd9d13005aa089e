#include "engine/data/Format.h"
#include "sandbox/World_test.h"
#include "sandbox/flow/Villagers.h"
#include "sandbox/items/Catalogue.h"

using namespace sandbox;

TEST_F(WithAnn, OthersComeToATeamsDuelWithTheirOwnCompanionsAndVillagersAsStrongAsOneself) {
    constexpr int level = 20, place = 2;
    With([](Character& ann, Belongings&) { ann.level = level; });
    std::string uuid = SignIn(world.store, "Bob");
    Character bob = *Players::FindByName(world.store, "Bob");
    Belongings his = Belongings::Of(world.store, bob);
    auto& kind = Catalogue::Companions().back();
    his.companions = {Belongings::New<OwnedCompanion>(world.store, kind.id, place)};
    his.Save(world.store, bob);
    world.game.Answer({"POST", "LoadPlayerData_SP/Player_Basic/renew_Character_Basic_Info", {{"uuid", uuid}}});
    std::set<std::string> met;
    for (int list = 0; list < 20; list++) {
        std::string script = "PVP_Opponent_Data/TeamBattle/FourOpponent_TeamBattle";
        auto sections = engine::Split(world.game.Answer({"POST", script, {{"uuid", account.uuid}}}).body, '*');
        auto told = [&](int section, int place) {
            return engine::Split(engine::Split(sections[section], '+')[place], ',');
        };
        auto names = told(0, 0), levels = told(0, 3), companions = told(2, 1);
        for (int i = 0; i < names.Count(); i++) {
            met.insert(names[i]);
            if (names[i] == "Bob")
                EXPECT_EQ(companions[i * 4 + place - 1], kind.name);
            else
                EXPECT_EQ(levels[i], std::to_string(level)) << names[i];
        }
    }
    EXPECT_TRUE(met.contains("Bob"));
    EXPECT_GT(met.size(), 8u);
}

TEST_F(WithAnn, WhoLosesADuelFallsBehindThoseWhoHaveNotFought) {
    auto ask = [&](const char* script) { return world.game.Answer({"POST", script, {{"uuid", account.uuid}}}).body; };
    ask("PVP_Opponent_Data/OneVsOne/FourOpponent_1v1");
    EXPECT_EQ(ask("LeaderBoard/PlayerRank_ClassGroup"), "1");
    ask("PVP_Opponent_Data/Start");
    world.game.Answer({"POST", "LoadPlayerData_SP/Player_Basic/renew_Character_Basic_Info", {{"uuid", account.uuid}}});
    EXPECT_GT(engine::ParseInt(ask("LeaderBoard/PlayerRank_ClassGroup")), 4);  // the duel without a result was lost
}

TEST_F(WithAnn, ADeletedCharacterHasNoPlaceInDuelsAndWhoBearsItsNameNextIsMetOnce) {
    auto ask = [&](const std::string& uuid, const char* script) {
        return world.game.Answer({"POST", script, {{"uuid", uuid}, {"chargen", "0"}}}).body;
    };
    const char *enter = "LoadPlayerData_SP/Player_Basic/renew_Character_Basic_Info",
               *list = "PVP_Opponent_Data/OneVsOne/FourOpponent_1v1";
    auto rank = [&] { return engine::ParseInt(ask(account.uuid, "LeaderBoard/PlayerRank_ClassGroup")); };
    // Ann leaves the duel, which counts as lost, so she is last in the ranking.
    ask(account.uuid, list);
    ask(account.uuid, "PVP_Opponent_Data/Start");
    ask(account.uuid, enter);
    int alone = rank();
    for (int life = 0; life < 2; life++) {
        std::string bob = SignIn(world.store, "Bob");
        ask(bob, enter);
        EXPECT_EQ(rank(), alone + 1);
        if (life) break;
        ask(bob, "DeleteCharacter/renew_DeleteChar");
        EXPECT_EQ(rank(), alone);
    }
    bool isMet = false;
    for (int lists = 0; lists < 8; lists++) {
        auto names = engine::Split(engine::Split(ask(account.uuid, list), '+')[0], ',');
        auto bobs = std::ranges::count(names, "Bob");
        EXPECT_LE(bobs, 1);
        isMet |= bobs > 0;
    }
    EXPECT_TRUE(isMet);
}
