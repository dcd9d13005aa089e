#include "sandbox/World_test.h"
#include "sandbox/flow/SamplePlayers.h"
#include "sandbox/items/Catalogue.h"

using namespace sandbox;

struct Guided : WithAnn {
    Guided() {
        With([this](Character& ann, Belongings& own) {
            own = Belongings::First(world.store);
            StartNewcomerGuide(world.store, ann, own);
        });
    }
    int Done(int step) {
        return Ask("Tutorial/renew_Update_TutorialDone", "updateTutorialDone",
                   {{"tutorial_ID", std::to_string(step)}})["retCode"]
            .AsInt();
    }
};

TEST_F(Guided, EachGiftComesOnceHoweverOftenTheGameReportsIt) {
    EXPECT_LT(Done(2), 1) << "not before the fight";
    EXPECT_GE(Done(1), 1);
    std::string after = Everything();
    EXPECT_EQ(Ann().level, 2);
    EXPECT_EQ(std::ranges::count(Own().companions, 441, &OwnedCompanion::kind), 3);
    EXPECT_GE(Done(1), 1);  // the game asks again if the answer was lost
    EXPECT_EQ(Everything(), after);
    EXPECT_TRUE(IsPlayingNewcomerGuide(world.store, "Ann"));
    EXPECT_GE(Done(2), 1);
    EXPECT_EQ(Ann().level, 6);
    EXPECT_EQ(Ann().experience, 68) << "what is left of 13 and 500 points";
    EXPECT_FALSE(IsPlayingNewcomerGuide(world.store, "Ann"));
    EXPECT_EQ(Ann().stars, std::vector{3}) << "the guide's fight was the first stage";
    EXPECT_EQ(Ann().stage, 1);
}

TEST_F(Guided, WhoSkipsItKnowsWhatAllKnowAndIsGivenNothing) {
    std::size_t pieces = Own().pieces.size();
    auto gold = Ann().gold;
    Ask("Tutorial/renew_Clear_All_Tutorial", "clearAllTutorial", {});
    EXPECT_FALSE(IsPlayingNewcomerGuide(world.store, "Ann"));
    EXPECT_EQ(Own().SkillLevel(2), 1);
    EXPECT_EQ(Own().pieces.size(), pieces);
    EXPECT_EQ(Ann().gold, gold);
    EXPECT_GE(Done(2), 1);
    EXPECT_EQ(Own().pieces.size(), pieces);
}

TEST_F(Guided, ALaterLessonPaysOnceAndTellsThePurse) {
    auto teach = [this](const char* lesson) {
        return Ask("Tutorial/TutorialGuide", "TutorialGuide", {{"tutorialGuideId", lesson}});
    };
    auto before = Ann().gold;
    EXPECT_EQ(teach("14")["gold"].AsLong(), before + 300'000);
    EXPECT_EQ(teach("14")["gold"].AsLong(), before + 300'000);
    EXPECT_LT(teach("18")["retCode"].AsInt(), 1) << "there is none";
}

TEST_F(WithAnn, StoriesAreToldInTheLanguageOfTheCountry) {
    for (auto& [country, name] : {std::pair("23", "마야"), {"43", "Maya"}, {"41", "瑪雅"}, {"1", "Maya"}}) {
        Form form{{"Area", "1"}, {"Number", "15"}, {"timing", "1"}, {"class", "0"}, {"cCode", country}};
        auto lines = Ask("StoryBoard/Load_Orvane_Story", "items", form);
        ASSERT_EQ(lines.Count(), 6);
        EXPECT_EQ(lines[0]["m_FoucsName"].AsText(), name);
        EXPECT_EQ(lines[1]["m_FoucsName"].AsText(), "[플레이어 이름]");
        for (int i = 0; i < 6; i++) EXPECT_FALSE(lines[i]["m_StoryString"].AsText().empty()) << country << " " << i;
    }
}

TEST_F(WithAnn, ResidentsWearWhatTheirLevelsAllowAndLeadNoStrongerCompanions) {
    for (auto& resident : SamplePlayers::All()) {
        auto account = SamplePlayers::CreateAccount(world.store, SamplePlayers::DeviceIdOf(resident.name));
        auto character = Players::Find(world.store, *account, 0);
        auto own = Belongings::Of(world.store, *character);
        for (auto& piece : own.pieces)
            if (piece.place)
                EXPECT_LE(Catalogue::Find(Catalogue::Pieces(), piece.kind)->level, character->level) << resident.name;
        for (auto& one : own.companions) EXPECT_LE(one.level, character->level) << resident.name;
    }
}
