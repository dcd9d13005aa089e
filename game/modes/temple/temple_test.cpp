#include "engine/template/Templates.h"
#include "game/Start.h"
#include "game/battle/rules/Exchange.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Stage.h"
#include "game/ui/UIScreenManager.h"
#include "tests/Playing.h"

using namespace Hands;

struct Temple : Playing {
    static std::string Left() {  // the start button's text, with the entries left
        UIScreenManager::Instance()->Show("CooperativeDungeonStartPanel");
        Loop::Run(2);
        std::string words = Node::FindActive("CooperativeDungeonStartPanel/Start")->GetInChildren<Text>()->text;
        UIScreenManager::Instance()->AllBack();
        Loop::Run(2);
        return words;
    }
};

TEST_F(Temple, ANewDayOpensItAgainForWhoPlaysOn) {
    Play();
    std::string both = Left();
    GameInformation::templeEnterRemainCount.Set(1, 0);
    EXPECT_NE(Left(), both);
    DateTime::SetClock([start = DateTime::Now().AddDays(1), since = Time::RealSecondsSinceStart()] {
        return start.AddSeconds(Time::RealSecondsSinceStart() - since);
    });
    EXPECT_EQ(Left(), both);
}

TEST(TempleClock, FollowsThePartysLeaderButNoOldMessage) {
    GameStart::Prepare();
    GameInformation::forestType = GameInformation::ForestType::TEMPLE;
    auto stage = Node::Create("Stage")->Add<ForestGenerator>();
    stage->SetEnabled(false);
    auto core = Mode::Now().core(*stage);
    struct {
        double toldEnd, toldStart, end;
    } messages[] = {{600, 5, 600}, {590, 0, 590}, {593, 0, 590}, {589, 0, 589}};
    for (auto& [toldEnd, toldStart, end] : messages) {
        Values told{toldEnd, toldStart}, own;
        StreamReader reader(told);
        Exchange reads(reader), writes(own);
        core->SyncClocks(reads);
        core->SyncClocks(writes);
        EXPECT_EQ(own, (Values{end, toldStart}));
    }
    core.reset();
    Loop::Reset();
    Templates::Clear();
    GameInformation::forestType = GameInformation::ForestType::NONE;
}
