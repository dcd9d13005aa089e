#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/template/Templates.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "engine/ui/ScrollView.h"
#include "game/Start.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemViewer.h"
#include "game/items/slots/SmithSlots.h"

struct ItemSlots : testing::Test {
    Ref<Node> panel;
    void SetUp() override {
        GameStart::Prepare();
        Templates::Read(R"(
panel Cells
  use ItemCell
  use BenchCell
    text strengthText 200x30
    col Gems 300x200
      use GemLine n=1
      use GemLine n=2
  use NeedCell
  use ThingList name=Choice w=480 h=400)",
                        "cells.ui");
        panel = Templates::Find("Cells")->Copy(Node::Create());
    }
    void TearDown() override {
        Loop::Reset();
        Templates::Clear();
        InventoryDataHandler::Instance().Clear();
    }
    static Thing Sword(int id, int level = 50) {
        auto sword = Shared<WeaponItem>::New();
        sword->itemName = "Sword";
        sword->itemID = id;
        sword->itemLevel = level;
        sword->itemGrade = ItemGrade::FOURSTAR;
        return Thing::Of(sword);
    }
};

TEST_F(ItemSlots, ShowsWhatAPieceIsWhateverItShowedBefore) {
    struct {
        int level, family, grade, upgrade, highest, exp;
        const char *levelText, *upgradeText, *frame, *stars, *star;
    } cases[] = {{1, 0, 1, 0, 10, 0, "Lv. 1", "", "NORMAL", "1", "star 01"},
                 {50, 0, 4, 3, 10, 0, "Lv. 50", "+3", "RARE", "4", "star 01"},
                 {50, 0, 4, 3, 3, 0, "Lv. 50", "Max", "RARE", "4", "star 01"},
                 {80, 0, 5, 3, 10, 150, "Tier 2", "50%", "EPIC", "3/5", "star red"},
                 {80, 0, 7, 7, 10, 300, "Tier 2", "Max", "MYTH", "7", "star red"},
                 {119, 0, 2, 0, 10, 0, "Tier 9", "", "ENHANCED", "2", "star 01"},
                 {125, 1, 7, 2, 5, 0, "Raid 2", "+2", "ACCMYTH", "", ""},
                 {160, 3, 7, 5, 5, 0, "Epic 0", "Max", "ACCMYTH", "", ""}};
    auto slot = panel->GetInChildren<ItemSlot>(true);
    for (int round : {0, 1})
        for (auto& one : cases) {
            Thing sword = Sword(1, one.level);
            WeaponItem& piece = *sword.weaponItemData;
            piece.displayType = one.family;
            piece.itemGrade = ItemGrade(one.grade);
            piece.itemUpgradeLevel = one.upgrade;
            piece.itemMaxUpgradeLevel = one.highest;
            piece.currentExp = one.exp;
            piece.requiredExp = 300;
            slot->Show(sword);
            EXPECT_EQ(slot->itemLevelText->text, one.levelText) << round;
            EXPECT_EQ(slot->itemUpgradeText->text, one.upgradeText) << one.levelText;
            EXPECT_EQ(slot->backgroundImage->sprite.Name(), one.frame);
            EXPECT_EQ(slot->starsText->node->Parent()->IsActiveIgnoringParents(), *one.stars != 0) << one.levelText;
            if (!*one.stars) continue;
            EXPECT_EQ(slot->starsText->text, one.stars) << one.levelText;
            EXPECT_EQ(slot->gradeImages[0]->sprite.Name(), one.star) << one.levelText;
        }
    slot->Clear();
    EXPECT_EQ(slot->itemImage->color.a, 0);
    EXPECT_FALSE(slot->thing);
    slot->SetItemCount(1234567);
    EXPECT_NE(slot->itemCountText->text.find("1235"), std::string::npos);
}

TEST_F(ItemSlots, ABenchShowsStrengthAndGemsOfItsPiece) {
    auto slot = panel->GetInChildren<UpgradeSlot>(true);
    Thing sword = Sword(1);
    sword.weaponItemData->attackMinValue = 12;
    sword.weaponItemData->attackMaxValue = 15;
    sword.weaponItemData->SetGemstone(3, {.gemstoneAttrbID = 2, .gemstoneAttrbStat = .025f});
    slot->Show(sword);
    EXPECT_EQ(slot->strengthText->text, "12~15");
    EXPECT_EQ(slot->bonusNames[0]->text, "HIT RATE");
    EXPECT_EQ(slot->bonusStats[0]->text, "+2.50%");
    EXPECT_EQ(slot->bonusNames[1]->text, "");
}

TEST_F(ItemSlots, WhatIsNeededCountsAllStacks) {
    auto& bag = InventoryDataHandler::Instance().materialInventorySlot;
    bag.clear();
    for (int count : {3, 4}) {
        auto ore = Shared<MaterialItem>::New();
        ore->materialName = "Iron Ore";
        ore->material_EquipmentID = 357;
        ore->materialCount = count;
        bag.Add(ore);
    }
    auto slot = panel->GetInChildren<MaterialItemSlot>(true);
    slot->Need(357, "Iron Ore", 7);
    EXPECT_TRUE(slot->HasEnough());
    slot->Need(357, "Iron Ore", 8);
    EXPECT_FALSE(slot->HasEnough());
    EXPECT_EQ(slot->itemCountText->text, "7/8");
}

TEST_F(ItemSlots, ALongListMakesOnlyTheCellsThatAreSeen) {
    auto viewer = panel->GetInChildren<ItemViewer>(true);
    List<Thing> swords;
    for (int id = 1; id <= 400; id++) swords.Add(Sword(id, id % 70));
    Thing chosen;
    viewer->onTap = [&](const Thing& thing) { chosen = thing; };
    viewer->dimTypeOf = [](const Thing& thing) {
        return thing.Id() == 399 ? ItemSlotForDim::DimType::EQUIP : ItemSlotForDim::DimType::NONE;
    };
    viewer->Show({{"Weapons", swords, [](auto& thing) { return thing.Id() != 1; },
                   [](auto& one, auto& other) { return one.Id() > other.Id(); }},
                  {"Armour", {}}});
    auto cells = [&] {
        int count = 0;
        for (auto& cell : viewer->node->Get<ScrollView>()->content->GetAllInChildren<ItemSlotForDim>())
            count += bool(cell->thing);
        return count;
    };
    EXPECT_LE(cells(), 24);
    EXPECT_FALSE(viewer->Find(Sword(1)));
    EXPECT_EQ(viewer->Find(Sword(399))->DimLabelType(), ItemSlotForDim::DimType::EQUIP);
    auto last = viewer->Find(Sword(2));
    ASSERT_TRUE(last);
    auto content = viewer->node->Get<ScrollView>()->content;
    float before = content->AnchoredPosition().y;
    EXPECT_TRUE(viewer->Find(Sword(3)));
    EXPECT_EQ(content->AnchoredPosition().y, before) << "it was seen already";
    EXPECT_EQ(content->Size().y - viewer->node->Size().y, before) << "nothing lies below the last row";
    Pointer finger;
    last->OnClick(finger);
    EXPECT_EQ(chosen.Id(), 2);
    EXPECT_LE(cells(), 28);
    viewer->Show({{"Weapons", {}}});
    EXPECT_EQ(cells(), 0);
    EXPECT_TRUE(viewer->emptyText->IsActiveIgnoringParents());
}
