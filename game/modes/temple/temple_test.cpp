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
