// Rewards: the numberings that answers use for their kinds, how cells draw them, and the window that shows them.
#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/template/Templates.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "game/Start.h"
#include "game/core/tables/Items.h"
#include "game/items/rewards/Reward.h"
#include "game/ui/UIScreenManager.h"

struct Rewards : testing::Test {
    // The table of equipment as it was. It is put back after each test, because all tests share the tables.
    List<DictionaryEquipmentInfo> things = GameDictionary::equipmentInfoList;
    void SetUp() override {
        GameStart::Prepare();
        Ref<Node> root = Node::Create("UiRoot");
        root->SetRect({.sizeDelta = {1280, 720}});
        root->Add<Raycaster>();
        root->Add<UIScreenManager>();
    }
    void TearDown() override {
        Loop::Reset();
        Templates::Clear();
        GameDictionary::equipmentInfoList = things;
    }
    static List<std::string> Shown() {  // name and count of each reward in the window
        List<std::string> all;
        auto screen = UIScreenManager::Instance()->Open<ObtainScreen>("ObtainPanel");
        if (!screen) return all;
        for (Node* place : screen->list->Children())
            all.Add(place->Find("Name")->Get<Text>()->text + " " +
                    place->GetInChildren<ItemSlot>()->itemCountText->text);
        return all;
    }
};

TEST_F(Rewards, EachWayOfNumberingMeansTheSameKinds) {
    GameDictionary::equipmentInfoList = {{.Equipment_ID = 7, .Equipment_Name = "Pond Sprite", .Inventory_Type_ID = 3}};
    struct {
        Reward::Numbering code;
        int number;
        const char* name;
        int kind;
    } cases[] = {{Reward::MailNumbers, 1, "", Reward::Gold},
                 {Reward::MailNumbers, 7, "Stardust", ItemSlot::Material},
                 {Reward::MailNumbers, 8, "Ruby Ring", ItemSlot::Accessory},
                 {Reward::MailNumbers, 12, "Angel Robe", ItemSlot::Costume},
                 {Reward::MailNumbers, 20, "icon_gift", Reward::Picture},
                 {Reward::MailNumbers, 16, "Unknown", ItemSlot::Empty},
                 {Reward::AchievementNumbers, 7, "", Reward::Experience},
                 {Reward::AchievementNumbers, 12, "", Reward::Contribution},
                 {Reward::AchievementNumbers, 0, "Pond Sprite", ItemSlot::Companion},
                 {Reward::AchievementNumbers, 0, "Key", Reward::Stamina},
                 {Reward::AttendanceNumbers, 9, "", Reward::Experience},
                 {Reward::AttendanceNumbers, 14, "RingOptionScroll", ItemSlot::Material},
                 {Reward::AttendanceNumbers, 99, "Stardust", ItemSlot::Material},
                 {Reward::InventoryNumbers, 0, "", Reward::Diamonds},
                 {Reward::InventoryNumbers, 6, "GOLD", Reward::Gold},
                 {Reward::InventoryNumbers, 6, "Ruby Ring", ItemSlot::Accessory}};
    for (auto& [code, number, name, kind] : cases)
        EXPECT_EQ(Reward::Of(code, number, name, 1).kind, kind) << code << " " << number << " " << name;
}

TEST_F(Rewards, APieceShowsWhatItIs) {
    struct {
        Reward reward;
        const char* level;
        int stars;
    } cases[] = {{{.kind = ItemSlot::Weapon, .name = "Sword", .stars = 4, .level = 50}, "Lv. 50", 4},
                 {{.kind = ItemSlot::Armor, .name = "Shirt", .stars = 4, .display = 1}, "Raid", 0},
                 {{.kind = ItemSlot::Companion, .name = "Wolf", .stars = 3}, "", 3}};
    Ref<Node> place = Templates::Find("ObtainPanel")->Copy(Node::Create())->Get<ObtainScreen>()->place;
    auto cell = place->GetInChildren<ItemSlot>(true);
    for (auto& [reward, level, stars] : cases) {
        reward.Show(*cell);
        EXPECT_EQ(cell->itemLevelText->text, level);
        EXPECT_EQ(cell->starsText->node->Parent()->IsActiveIgnoringParents() ? cell->starsText->text : "0",
                  std::to_string(stars));
        EXPECT_EQ(cell->itemUpgradeText->text + cell->itemCountText->text, "");
    }
}

TEST_F(Rewards, OneWindowFollowsTheOther) {
    Reward gold{.kind = Reward::Gold, .count = 500}, dust{.kind = ItemSlot::Material, .name = "Stardust", .count = 2};
    TaskHandle first = ShowRewards({gold, dust, gold}), second = ShowRewards({dust});
    Loop::Run(2);
    EXPECT_EQ(Shown(), (List<std::string>{"Gold 1000", "Stardust 2"}));
    Input::Tap("Confirm");
    Loop::Run(3);
    EXPECT_TRUE(first.Ended());
    EXPECT_TRUE(second.Running());
    EXPECT_EQ(Shown(), (List<std::string>{"Stardust 2"}));
    Loop::Run(30);  // a tap that follows too soon is ignored
    Input::Tap("Confirm");
    Loop::Run(3);
    EXPECT_TRUE(second.Ended());
}
