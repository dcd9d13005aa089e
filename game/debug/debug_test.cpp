#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "game/debug/TestConsoleField.h"
#include "tests/Playing.h"

using Debug = Playing;

TEST_F(Debug, TheConsoleTellsTheRoomOverEveryScene) {
    auto console = TestConsoleField::Instance();
    auto text = console->node->Get<Text>();
    console->AddText("own", "1"), console->AddText("own", "2");
    Loop::Run(2);
    EXPECT_EQ(text->text, "own : 2\n포톤방 이름 : null\n마스터 클라이언트 : null\n최대인원 : 0\n");
    Play();
    EXPECT_NE(text->text.find("Channel1\n"), std::string::npos) << text->text;
    Input::Press("E");
    EXPECT_EQ(text->text, "");
}
