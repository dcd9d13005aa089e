// Random taps in the bag and at both smiths, with slow and lost answers. No error is logged, and in the end client and
// server agree on everything that the character owns.
#include <random>

#include "engine/ui/Input.h"
#include "game/items/Things_test.h"

using sandbox::Fault;

struct Taps : WithThings, testing::WithParamInterface<int> {
    std::mt19937 random{unsigned(GetParam())};
    int Any(std::size_t count) { return int(random() % count); }

    void Begin() {
        Screens().AllBack();
        Loop::Run(5);
        Screens().Show("InventorySystemPanel");
        Screens().Show(std::array{"EquipmentPanel", "BlacksmithPanel", "KarensmithPaenl"}[std::size_t(Any(3))]);
        Loop::Run(10);
    }
    void TapSomething() {
        List<Node*> controls;
        auto& open = Screens().GetActiveScreenList();
        for (int i = 0; i < std::min(3, open.Count() - 1); i++)  // not the last one, the village's own panel
            for (auto& control : open[i]->node->GetAllInChildren<Control>())
                if (control->HandledEvents()) controls.Add(control->node.Get());
        if (controls.empty()) return Begin();
        try {
            Input::Tap(Ref<Node>(controls[Any(controls.size())]));
        } catch (const std::exception&) {  // something covers the widget
        }
    }
    using Told = std::map<int, std::tuple<int, int, bool>>;
};

TEST_P(Taps, LeavePhoneAndServerInAgreement) {
    std::string failures;
    LogWatcher before = SetLogWatcher([&](bool isError, std::string_view line) {
        if (isError) failures += std::string(line) + "\n";
        return isError;
    });
    for (int i = 0; i < 400; i++) {
        if (i % 60 == 0) Begin();
        if (Any(6) == 0)
            servers.game.injectedFaults = {
                {"", std::array{Fault::CutShort, Fault::Close, Fault::Slow}[std::size_t(Any(3))]}};
        TapSomething();
        Loop::Run(Any(16));
    }
    servers.game.injectedFaults.clear();
    Loop::Run(600);
    Wait(InventoryDataHandler::Instance().LoadInventoryData());
    SetLogWatcher(before);
    EXPECT_EQ(failures, "");
    EXPECT_FALSE(UIScreenManager::working);

    Told here, there;
    for (int kind : {1, 2})
        for (auto& thing : InventoryDataHandler::Instance().Things(kind))
            here[thing.Id()] = {thing.Piece()->itemUpgradeLevel, int(thing.Piece()->itemGrade), thing.IsWorn()};
    for (auto& piece : Owned().pieces) there[piece.id] = {piece.upgrade, piece.grade, piece.place > 0};
    EXPECT_EQ(here, there);
    std::map<int, int> jewels, theirs;  // upgrade levels by id; the client's bag lacks accessories that companions wear
    for (auto& thing : InventoryDataHandler::Instance().Things(ItemSlot::Accessory))
        jewels[thing.Id()] = thing.accessoryData->ItemUpgradeLevel;
    for (auto& jewel : Owned().accessories)
        if (!jewel.holder) theirs[jewel.id] = jewel.upgrade;
    EXPECT_EQ(jewels, theirs);
    std::map<int, int> materials;
    for (auto& stack : Owned().materials) materials[stack.kind] += stack.count;
    for (auto& [kind, count] : materials)
        EXPECT_EQ(InventoryDataHandler::Instance().OwnedMaterialCount(kind), count) << kind;
    EXPECT_EQ(GameInformation::PlayerGold(), Character().gold);
    EXPECT_EQ(GameInformation::PlayerGem(), Character().gems);
}
INSTANTIATE_TEST_SUITE_P(Bag, Taps, testing::Values(1, 2));
