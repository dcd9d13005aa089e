// A draw from the village to the last card.
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Belongings.h"
#include "tests/Playing.h"

using namespace Hands;
using sandbox::Fault;

TEST_F(Playing, TenCompanionsAreTurnedOneByOneAndPaidOnce) {
    constexpr int companions = 3;  // the row
    PlayAs("rich");
    auto own = [&] { return sandbox::Belongings::Of(servers.store, Character()).companions.size(); };
    std::size_t before = own();
    auto tickets = [&] { return sandbox::Belongings::Of(servers.store, Character()).Held(854); };
    int held = tickets();
    Tap("showHUDToggle"), Tap("Draws");
    WaitToSee("Row3");
    Loop::Run(20);
    servers.game.troubles = {{"gachaProcess", Fault::CutShort}};  // the answer is lost once
    Ref<Node> draw = Node::FindActive("Row" + std::to_string(companions))->FindDeep("Draw1");
    Input::Tap(draw);
    WaitToSee("okButton");
    EXPECT_EQ(own(), before + 10);
    EXPECT_EQ(tickets(), held - 10);       // they pay before diamonds do
    UIScreenManager::Instance()->Back(1);  // turns them, and does not leave
    WaitFor("all cards", [] { return !Node::FindActive("okButton"); });
    WaitToSee("okButton");
    Tap("okButton");
    WaitFor("the draws again", [] { return !Node::FindActive("DrawPanel"); });
    EXPECT_EQ(own(), before + 10);
    errors.clear();
}
