#include <gtest/gtest.h>

#include "engine/core/Time.h"
#include "engine/data/Json.h"
#include "game/core/records/PartyState.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Look.h"
#include "game/core/state/Offers.h"
#include "game/core/state/PlayTime.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Speed.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"

using namespace GameInformation;

TEST(GameState, SpeedFollowsLevelBuffAndParty) {
    double buff = 0;
    auto realBuffs = BuffValue;
    EXPECT_EQ(realBuffs("FORESTSPEEDX3"), 0);
    BuffValue = [&](std::string_view name) { return name == "FORESTSPEEDX3" ? buff : 0; };
    struct {
        SpeedType chosen;
        int level;
        double buff;
        SpeedType expected;
    } cases[] = {{SpeedType::NONE, 19, 0, SpeedType::X1}, {SpeedType::NONE, 20, 0, SpeedType::X2},
                 {SpeedType::X3, 5, 1, SpeedType::X3},    {SpeedType::X3, 30, 0, SpeedType::X2},
                 {SpeedType::X2, 19, 1, SpeedType::X1},   {SpeedType::X1, 50, 1, SpeedType::X1}};
    for (auto& set : cases) {
        SetForestSpeedMultiplier(set.chosen);
        PlayerLevel = set.level;
        buff = set.buff;
        EXPECT_EQ(ForestSpeedMultiplier(), set.expected);
    }
    PartyLink::partyState = PartyState::MEMBER;
    SetTimeScaleRate(2.7f);
    EXPECT_EQ(ForestSpeedMultiplier(), SpeedType::X3);
    EXPECT_EQ(TimeScaleRate(), 2.7f);
    PartyLink::partyState = PartyState::NONE;
    BuffValue = realBuffs;
}

TEST(GameState, ValuesWithRulesOfTheirOwn) {
    int renewed = 0;
    auto shown = std::exchange(GoldRenewal, [&] { renewed++; });
    SetPlayerGold(500);
    SetPlayerGold(std::numeric_limits<std::int64_t>::max());
    EXPECT_EQ(PlayerGold() + renewed, 502);
    GoldRenewal = shown;
    SetTargetTime(List<int>(12));
    EXPECT_EQ(targetTime[0] + targetTime[9] + targetTime[11], 360);
    SetSwordAtlasName("Iron");
    CostumeSwordAtlasName = "Candy";
    EXPECT_EQ(SwordAtlasName() + SwordAtlasNameNoCostume(), "CandyIron");
    ResetStatBonus();
    EXPECT_EQ(SwordAtlasName(), "Iron");
    EXPECT_EQ(GetChannelState(24), ChannelState::Smooth);
    EXPECT_EQ(GetChannelState(39), ChannelState::Complex);
    EXPECT_EQ(GetChannelState(40), ChannelState::Full);
    SetLimitedProduct(JSONNode::Parse(R"({"equipmentId":7.9,"maxCount":3,"curCount":5,"percent":12.7})"));
    EXPECT_EQ(curLimitedProductItemId * 100 + remainLimitedProductCount + curLimitedProductPercent, 712);
    BossTeamData = {1, "Hunt"};
    teamMembers = {{"Ann"}, {"Bo"}};
    auto realTeam = std::exchange(DescribeCompanions, [] { return List<std::string>{"Wolf,3,2", "", "Owl,1,1"}; });
    SetBossString(0);
    EXPECT_NE(BossTeamString.find("Hunt,Argus,2,Ann-Bo/"), std::string::npos);
    EXPECT_TRUE(BossTeamString.ends_with("+Wolf,3,2@Owl,1,1"));
    DescribeCompanions = realTeam;
    SetBossString(1);
    EXPECT_NE(BossTeamString.find("Hunt,,2,Ann-Bo/"), std::string::npos);
}

TEST(GameState, PlayTimeCountsFromTheHubAndIsKept) {
    MarkPlayTimeReported(-1e9);  // an earlier test may have reported play time on the same clock
    int kept = 0;
    auto keep = std::exchange(SavePlayTime, [&] { kept = Player_PlayTime; });
    lobbyEnterTime = -100.6f;  // both ends of the time are cut to whole seconds
    UpdateCharacter_Playtime(true);
    EXPECT_EQ(kept, ToInt(Time::RealSecondsSinceStart()) + 100);
    SavePlayTime = [] { Fail("the phone is full"); };
    auto before = SetLogWatcher([](bool, std::string_view) { return false; });
    EXPECT_NO_THROW(UpdateCharacter_Playtime(false));
    SetLogWatcher(before);
    EXPECT_TRUE(keep) << "nobody keeps the play time";
    SavePlayTime = keep;
    lobbyEnterTime = 0;
}

TEST(Localization, ReadsTheLanguageFileAndAnswersEveryKey) {
    Localization::SetDictionary(
        ReadDictionary("// note\r\n\r\nwin = You win\n==two== a=b \nline=first\\r\\nsecond\nempty=\n noted // = "
                       "x\nwin=Won\nTap=Click\nTap Mobile=Touch\nOne. \\n Two. = 1\\n2"));
    struct {
        const char *key, *text;
    } cases[] = {{"win", "Won"},     {"two", "a=b"},         {"line", "first\nsecond"},
                 {"empty", "empty"}, {"Tap", "Touch"},       {"noted //", "x"},
                 {"", ""},           {"unknown", "unknown"}, {"One. \n Two.", "1\n2"}};
    for (auto& [key, text] : cases) EXPECT_EQ(Localization::Localize(key), text);
    EXPECT_EQ(Localization::LocalizeItemName("win line"), "win line") << "English names are whole";
    Localization::SetDictionary({});
}
