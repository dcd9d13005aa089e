// Gifts of all kinds, on their tabs.
#include "engine/ui/Graphics.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Belongings.h"
#include "tests/Playing.h"

using namespace Hands;

TEST_F(Playing, TheFirstChargesGiftIsComparedWithWhatIsWornAndTakenOnce) {
    PlayAs("rich");
    auto pieces = [&] { return sandbox::Belongings::Of(servers.store, Character()).pieces.size(); };
    std::size_t before = pieces();
    auto tab = [](int number) { return "DiaChargeBenefitPanel/Window/tabs/Tab" + std::to_string(number); };
    Tap("diaBenefitButton");
    Tap("Others");
    Tap(tab(1));
    Tap("Info");
    WaitToSee("EquipmentDataPreviewPanel");
    std::string sword = Node::FindActive("EquipmentDataPreviewPanel/Window/Rows")->GetInChildren<Text>()->text;
    EXPECT_TRUE(sword.ends_with(": lower")) << sword;
    UIScreenManager::Instance()->ForceHide("EquipmentDataPreviewPanel");
    Tap("firstClaim");
    EXPECT_EQ(Message(), "Your gift is in your bag.");
    Tap("OkayButton");
    EXPECT_EQ(pieces(), before + 5);
    Tap("Others");
    WaitToSee(tab(0));
    EXPECT_FALSE(Node::FindActive(tab(1)));
}

TEST_F(Playing, GiftsAlsoOpenWhereTheServerCannotTellTheNewProgress) {
    PlayAs("rich");
    servers.game.injectedFaults = {{"Point/getPoint", sandbox::Fault::None, 404, "not found", 99}};
    Tap("diaBenefitButton");
    WaitToSee("Row0");
}
