#include "game/items/slots/ItemSlot.h"

#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/template/Templates.h"
#include "engine/ui/Graphics.h"
#include "game/Start.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"

struct ItemSlots : testing::Test {
    Ref<ItemSlot> slot;
    void SetUp() override {
        GameStart::Prepare();
        Templates::Read("panel Cell\n  use ItemCell", "cell.ui");
        slot = Templates::Find("Cell")->Copy(Node::Create())->GetInChildren<ItemSlot>(true);
    }
    void TearDown() override {
        Loop::Reset();
        Templates::Clear();
    }
    int Stars(std::string_view sprite = {}) const {
        int count = 0;
        for (auto& star : slot->gradeImages)
            count += star->node->ActiveSelf() && (sprite.empty() || star->sprite.Name() == sprite);
        return count;
    }
};

TEST_F(ItemSlots, ShowsWhatAPieceIs) {
    struct {
        int level, tier, grade, upgrade, highest, exp;
        const char *levelText, *upgradeText, *frame;
        int stars, red;
    } cases[] = {
        {1, 0, 1, 0, 10, 0, "Lv. 1", "", "NORMAL", 1, 0},      {50, 0, 4, 3, 10, 0, "Lv. 50", "+3", "RARE", 4, 0},
        {50, 0, 4, 3, 3, 0, "Lv. 50", "Max", "RARE", 4, 0},    {80, 0, 5, 3, 10, 150, "Tier 2", "50%", "EPIC", 5, 3},
        {119, 0, 2, 0, 10, 0, "Tier 9", "", "ENHANCED", 2, 0}, {125, 1, 7, 2, 5, 0, "Raid 2", "+2", "ACCMYTH", 0, 0},
        {160, 3, 7, 5, 5, 0, "Epic 0", "Max", "ACCMYTH", 0, 0}};
    for (auto& one : cases) {
        WeaponItem sword;
        sword.itemName = "Sword", sword.itemLevel = one.level, sword.displayType = one.tier;
        sword.itemGrade = ItemGrade(one.grade), sword.itemUpgradeLevel = one.upgrade;
        sword.itemMaxUpgradeLevel = one.highest, sword.currentExp = one.exp, sword.requiredExp = 300;
        slot->Clear();
        slot->SetItem(sword);
        EXPECT_EQ(slot->itemLevelText->text, one.levelText);
        EXPECT_EQ(slot->itemUpgradeText->text, one.upgradeText) << one.levelText;
        EXPECT_EQ(slot->backgroundImage->sprite.Name(), one.frame);
        EXPECT_EQ(Stars(), one.stars) << one.levelText;
        EXPECT_EQ(Stars("star red"), one.red) << one.levelText;
    }
}

TEST_F(ItemSlots, CountsAreShortAndRecordsAreFound) {
    slot->SetItemCount(1234567);
    EXPECT_NE(slot->itemCountText->text.find("1235"), std::string::npos);
    slot->SetItemCount(0);
    EXPECT_FALSE(slot->itemCountText->node->ActiveSelf());

    auto shoes = Shared<ArmorItem>::New();
    shoes->itemType = ArmorItem::ItemType::SHOES, shoes->itemStatus = ItemStatus::EQUIPPED, shoes->itemName = "Boots";
    EquipmentDataHandlerVer2::Instance().shoesSlot.shoesItemData = shoes;
    slot->SetItem(*shoes);
    EXPECT_EQ(slot->GetItemData().get(), shoes.get());
    shoes->itemType = ArmorItem::ItemType::HEAD;
    slot->SetItem(*shoes);
    EXPECT_FALSE(slot->GetItemData());
    slot->Clear();
    EXPECT_EQ(slot->itemImage->color.a, 0);
    EXPECT_FALSE(slot->GetItemData());
    EquipmentDataHandlerVer2::Instance() = {};
}
