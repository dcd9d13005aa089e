// Over a slow line, the ways to fight say "Connecting..." after a tap that needs the server's answer.
#include "game/ui/UIScreenManager.h"
#include "tests/Playing.h"

using namespace Hands;

struct OverSlowLine : Playing {};

TEST_F(OverSlowLine, WaysToFightSayThatTheyWait) {
    struct {
        std::vector<const char*> way;
        const char* slow;  // the button that is tapped while the servers don't answer
    } rows[] = {{{}, "Boss raid"},
                {{}, "Territory"},
                {{"Duels"}, "aiVsAiButton"},
                {{"Boss raid", "Queue", "readyButton"}, "cancelButton"},
                {{"Adventure"}, "Stage1"}};
    PlayAs("rich");
    for (auto& [way, slow] : rows) {
        if (!Node::FindActive("hudContainer")) Tap("showHUDToggle");
        for (auto button : way) Tap(button);
        WaitToSee(slow);
        TapOverSlowLine(slow);
        WaitFor("the sign's end", [] { return !Connecting::IsAnyActive(); });
        UIScreenManager::Instance()->AllBack();
        Loop::Run(30);
    }
}
