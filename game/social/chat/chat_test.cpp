#include "engine/core/Loop.h"
#include "engine/ui/Input.h"
#include "game/core/records/ChatLink.h"
#include "game/social/chat/window/ChatContent.h"
#include "tests/Playing.h"

using namespace Hands;

struct Chat : Playing {};

TEST_F(Chat, TheLastMessagesStayUntilThePlayerTouchesSomethingElse) {
    constexpr int tenSeconds = 600;
    PlayAs("rich");
    for (const char* words : {"Hello", "Shall we go?"}) ChatLink::AddChat("Maple", words);
    auto state = [] { return ChatContent::Get()->eChatingState; };
    Tap("ChatHUDPanel/line");
    EXPECT_EQ(state(), ChatContent::WindowLine);
    Loop::Run(tenSeconds);
    EXPECT_EQ(state(), ChatContent::WindowLine) << "the player is still reading";
    Input::TapAt({640, 400});
    EXPECT_EQ(state(), ChatContent::BasicLine);
}
