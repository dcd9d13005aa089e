// The costume smith's panels, and what the local server then stores.
#include "engine/ui/Controls.h"
#include "game/core/tables/Recipes.h"
#include "game/core/text/Localization.h"
#include "game/items/costumes/CostumeBench.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/older/CostumeDataManager.h"
#include "game/items/slots/BagSlots.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Deal.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

using namespace Hands;

struct Costumes : Playing {
    InventoryDataHandler& bags = InventoryDataHandler::Instance();

    void TearDown() override {
        sandbox::Deal::forcedLuck = 0;
        Playing::TearDown();
    }
    void Have(std::initializer_list<int> costumes, std::initializer_list<int> materials, int worn = 0) {
        auto own = sandbox::Belongings::Of(servers.store, Character());
        for (int kind : costumes)
            own.costumes.push_back(own.New<sandbox::OwnedCostume>(servers.store, kind, kind == worn));
        for (int kind : materials) sandbox::Belongings::Add(servers.store, own.materials, kind, 3);
        own.Save(servers.store, Character());
        bags.MarkBagsStale(InventoryDataHandler::everything);
        Wait(bags.LoadInventoryData());
    }
    Thing Find(const std::string& name) {
        for (auto& costume : bags.Things(ItemSlot::Costume))
            if (costume.Name().starts_with(name)) return costume;
        return {};
    }
    void Work(const char* panel, std::initializer_list<const char*> names) {
        auto screens = UIScreenManager::Instance();
        if (!screens->IsVisible(panel)) screens->Show(panel);
        Loop::Run(5);
        auto bench = screens->Open<CostumeBench>(panel);
        for (const char* name : names) bench->Take(Find(name));
        Loop::Run(5);
        Tap("startButton");
        WaitToSee("close");
        Tap("close");
        Loop::Run(5);
    }
};

TEST_F(Costumes, StonesRaiseThemOrNotAndScrollsCanBeTakenBack) {
    Play();
    Have({1121, 1103}, {885, 871});
    sandbox::Deal::forcedLuck = 1;
    Work("BlacksmithCostumeUpgradePanel", {"Harvest Hat"});
    EXPECT_EQ(Find("Harvest Hat").Piece()->itemUpgradeLevel, 1);
    sandbox::Deal::forcedLuck = -1;
    Work("BlacksmithCostumeUpgradePanel", {});
    EXPECT_EQ(Find("Harvest Hat").Piece()->itemUpgradeLevel, 0);
    EXPECT_EQ(bags.OwnedMaterialCount(885), 1);
    UIScreenManager::Instance()->ForceHide("BlacksmithCostumeUpgradePanel");

    std::string before = CostumeBench::Bonuses(*Find("Firefly Aura").armorItemData);
    Work("BlacksmithAuraChangePanel", {"Firefly Aura"});
    std::string changed = CostumeBench::Bonuses(*Find("Firefly Aura").armorItemData);
    EXPECT_TRUE(changed.ends_with("+6%")) << "twice the same, of 3% each: " << changed;
    for (int i = 0; i < 3; i++) Tap("NoButton");  // the player does not want the change, then hesitates,
    Tap("YesButton");                             // and then confirms it; the scroll stays used up
    WaitFor("the old bonuses", [&] { return CostumeBench::Bonuses(*Find("Firefly Aura").armorItemData) == before; });
    EXPECT_EQ(bags.OwnedMaterialCount(871), 2);
}

TEST_F(Costumes, TheNextTapRisksNothingThatTheLastOneDidNot) {
    constexpr int perfect = 1135, lowScroll = 872;
    Play();
    Have({1121, 1103}, {perfect, 885, lowScroll});
    UIScreenManager::Instance()->Show("BlacksmithCostumeUpgradePanel");
    Loop::Run(5);
    auto bench = UIScreenManager::Instance()->Open<BlacksmithCostumeUpgradeScreen>("BlacksmithCostumeUpgradePanel");
    bench->Take(Find("Harvest Hat"));
    bench->OnclickStoneChange();
    sandbox::Deal::forcedLuck = 1;
    Work("BlacksmithCostumeUpgradePanel", {});
    EXPECT_EQ(bench->charmSlot->EquipmentId(), perfect) << "the other one may cost a level";
    UIScreenManager::Instance()->ForceHide("BlacksmithCostumeUpgradePanel");

    UIScreenManager::Instance()->Show("BlacksmithAuraChangePanel");
    Loop::Run(5);
    BenchScreen::Offer(Find("Firefly Aura"));
    Loop::Run(5);
    Tap("startButton");
    Tap("NoButton");
    Loop::Run(30);
    EXPECT_EQ(bags.OwnedMaterialCount(lowScroll), 3) << "this scroll's change is final";
    Tap("startButton");
    Tap("YesButton");
    WaitToSee("close");
    EXPECT_EQ(bags.OwnedMaterialCount(lowScroll), 2);
}

TEST_F(Costumes, NothingMoreIsPromisedAtTheHighest) {
    Play();
    Have({1103}, {885, 885});
    sandbox::Deal::forcedLuck = 1;
    Work("BlacksmithCostumeUpgradePanel", {"Harvest Hat"});
    auto bench = UIScreenManager::Instance()->Open<CostumeBench>("BlacksmithCostumeUpgradePanel");
    EXPECT_NE(bench->nextText->text, "");
    while (Find("Harvest Hat").Piece()->itemUpgradeLevel < Find("Harvest Hat").Piece()->itemMaxUpgradeLevel)
        Work("BlacksmithCostumeUpgradePanel", {});
    EXPECT_EQ(bench->nextText->text, "");
    EXPECT_EQ(bench->chanceText->text, Localization::Localize("Upgrade is already at its highest."));
}

TEST_F(Costumes, SeveralBecomeOne) {
    Play();
    Have({1121, 1122, 875, 1137, 1131, 1132, 1131, 1131}, {885}, 1121);
    sandbox::Deal::forcedLuck = 1;
    Work("BlacksmithCostumeUpgradePanel", {"Firefly Aura"});
    UIScreenManager::Instance()->ForceHide("BlacksmithCostumeUpgradePanel");
    auto& worn = EquipmentDataHandlerVer2::Instance().auraEffectCostumeSlot;
    EXPECT_EQ(worn.Worn().Name(), "Firefly Aura");
    UIScreenManager::Instance()->Show("BlacksmithAuraCombinedPanel");
    Loop::Run(5);
    auto bench = UIScreenManager::Instance()->Open<CostumeBench>("BlacksmithAuraCombinedPanel");
    bench->Take(Find("Firefly Aura"));
    Tap("YesButton");  // it is worn, so the panel asks
    Tap("startButton");
    EXPECT_EQ(Message(), "Tap an item in your bag.") << "another one";
    Tap("OkayButton");
    bench->Take(Find("Snowfall Aura"));
    Loop::Run(5);
    Tap("startButton");
    Tap("YesButton");  // the question warns that its upgrade is lost
    WaitToSee("close");
    Tap("close");
    Loop::Run(5);
    EXPECT_FALSE(worn.Worn()) << "it was used up";
    EXPECT_TRUE(Find("Sunrise Aura"));
    EXPECT_FALSE(Find("Firefly Aura") || Find("Snowfall Aura"));
    UIScreenManager::Instance()->ForceHide("BlacksmithAuraCombinedPanel");
    {
        ScopedValue recipes(GameDictionary::costumeCombineDatas, {});  // a server need not list what a feather makes
        Work("BlacksmithCostumeCombinedPanel", {"Swan Shirt"});
    }
    EXPECT_TRUE(Find("Dark Swan Shirt"));
    EXPECT_FALSE(Find("Dark angel feather"));
    Tap("Chosen2");  // shows where another feather can be found
    WaitToSee("RequirementNavPanel");
    EXPECT_TRUE(Node::FindActive("Go"));
    UIScreenManager::Instance()->ForceHide("RequirementNavPanel");
    UIScreenManager::Instance()->ForceHide("BlacksmithCostumeCombinedPanel");
    UIScreenManager::Instance()->Show("BlacksmithFollowerCombinedPanel");
    Loop::Run(5);
    Tap("Auto");
    Work("BlacksmithFollowerCombinedPanel", {});
    EXPECT_FALSE(Find("Paper Owl") || Find("Lantern Sprite")) << "all of one grade go together";
    EXPECT_TRUE(Find("Little Moon"));
}

TEST_F(Costumes, OnlyAurasOfOneGradeGoTogether) {
    Play();
    Have({1121, 1124, 1125}, {});
    auto marked = [&](const char* name) { return BenchScreen::Mark(Find(name)) == BagItemMark::Selected; };
    auto take = [&](const char* name) {
        EXPECT_TRUE(BenchScreen::Offer(Find(name)));
        Loop::Run(5);
    };
    UIScreenManager::Instance()->Show("BlacksmithAuraCombinedPanel");
    Loop::Run(5);
    take("Firefly Aura");
    Tap("startButton");
    EXPECT_EQ(Message(), "You don't have enough materials.") << "there is no other of its grade";
    Tap("OkayButton");
    for (const char* other : {"Sunrise Aura", "Northern Light Aura"}) {
        EXPECT_TRUE(BenchScreen::IsUnusableForOpenPanels(Find(other))) << "the bag dims it";
        take(other);
        Message();
        Tap("OkayButton");
        EXPECT_FALSE(marked(other)) << other;
    }
    UIScreenManager::Instance()->ForceHide("BlacksmithAuraCombinedPanel");
    UIScreenManager::Instance()->Show("BlacksmithAuraChangePanel");
    Loop::Run(5);
    take("Firefly Aura");
    take("Sunrise Aura");
    EXPECT_TRUE(marked("Sunrise Aura")) << "here another one takes its place";
    EXPECT_FALSE(marked("Firefly Aura"));
}

TEST_F(Costumes, TheBagOpensWhereTheBenchTakesSomething) {
    Play();
    Have({1101, 1101, 1101, 1101, 1101, 1101, 1101, 1101, 1101, 1101, 1101, 1101, 1101, 1101, 1101, 1101, 1124}, {});
    auto screens = UIScreenManager::Instance();
    auto bag = screens->Show("InventorySystemPanel").As<InventorySystemScreen>();
    screens->Show("BlacksmithAuraChangePanel");
    Loop::Run(5);
    EXPECT_EQ(bag->pageCounter, 2) << "a page of shirts comes before its only aura";
}

TEST_F(Costumes, TheContentServerListsWhatASkinCovers) {
    Play();
    auto& list = CostumeDataManager::Instance();
    list.Init();
    auto& angel = list.GetData("Angel");
    ASSERT_EQ(angel.parts[CostumeData::SHIRTS].Count(), 2);
    EXPECT_EQ(angel.parts[CostumeData::SHIRTS][1].slotIndex, 5);
    EXPECT_EQ(angel.parts[CostumeData::SHIRTS][1].keyName, "Angel sleeve");
    EXPECT_TRUE(angel.parts[CostumeData::PANTS].empty()) << "there is no such list";
}
