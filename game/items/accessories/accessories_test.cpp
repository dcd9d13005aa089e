// What the smith can do with accessories, tested through his panels and the local server.
#include "game/core/tables/Accessories.h"

#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/items/Things_test.h"
#include "game/items/accessories/AccessoryDemise.h"
#include "game/items/accessories/AccessoryEvolution.h"
#include "game/items/accessories/AccessoryFabrication.h"
#include "game/items/accessories/AccessoryGivingOptions.h"
#include "game/items/accessories/AccessoryPuzzleProduction.h"
#include "game/items/accessories/AccessorySuccess.h"
#include "game/items/accessories/AccessoryUpgrade.h"
#include "game/items/detail/ThingWork.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Deal.h"
#include "tests/Playing.h"

struct SmithsJewels : Playing {
    void SetUp() override {
        Playing::SetUp();
        PlayAs("rich");
    }
    void TearDown() override {
        sandbox::Deal::forcedLuck = 0;
        Playing::TearDown();
    }
    static Thing Owned(const std::string& name) {
        for (auto& thing : InventoryDataHandler::Instance().Things(ItemSlot::Accessory))
            if (thing.Name() == name && !thing.IsWorn()) return thing;
        return {};
    }
    static Shared<AccessoryItem> Now(int id) { return Thing::Find(ItemSlot::Accessory, id).accessoryData; }
    template <class T>
    Ref<T> OpenFor(const char* panel, const std::string& name) {
        BenchScreen::OpenWith(panel, Owned(name));
        Hands::WaitToSee("startButton");
        return UIScreenManager::Instance()->Open<T>(panel);
    }
    void Start(bool success, bool asked = false) {
        sandbox::Deal::forcedLuck = success ? 1 : -1;
        Hands::Tap("startButton");
        if (asked) Hands::Tap("YesButton");
        Hands::WaitToSee("close");
        EXPECT_EQ(bool(Node::FindActive("succeeded")), success);
        Hands::Tap("close");
        Loop::Run(30);
    }
    void Says(const std::string& words) {
        EXPECT_EQ(Message(), Localization::Localize(words));
        Hands::Tap("OkayButton");
    }
};

TEST_F(SmithsJewels, OthersAreUsedUpButNeverWhatIsWorn) {
    auto smith = OpenFor<AccessoryUpgrade>("BlacksmithAccessoryUpgrade", "Silver Ring");
    ASSERT_TRUE(smith);
    int id = smith->mainSlot->thing.Id(), worn = 0;
    for (auto& thing : InventoryDataHandler::Instance().Things(ItemSlot::Accessory)) worn += thing.IsWorn();
    smith->OnEnrollmentButtonClick();
    Loop::Run(3);
    for (auto& slot : smith->materialSlots) EXPECT_FALSE(slot->thing && slot->thing.IsWorn());
    EXPECT_TRUE(smith->materialSlots[5]->thing);
    for (auto& thing : InventoryDataHandler::Instance().Things(ItemSlot::Accessory))
        if (thing.IsWorn()) {
            smith->Take(thing);
            Says("Mounted equipment cannot be used as a material.");
            break;
        }
    // The panel asks before it uses up a ring as good as this one.
    Thing better = Owned("Ruby Ring");
    smith->Take(better ? better : Owned("Shell Necklace"));
    Hands::Tap("YesButton");
    Loop::Run(3);
    sandbox::Deal::forcedLuck = 1;
    Hands::Tap("startButton");
    Hands::WaitToSee("Card");  // the materials light up first
    Hands::WaitToSee("close");
    EXPECT_FALSE(Node::FindActive("Card"));
    std::string progress = Node::FindActive("PercentText")->Get<Text>()->text;
    Hands::Tap("close");
    Loop::Run(5);
    EXPECT_EQ(progress, smith->expText->text);
    EXPECT_NE(progress, "0%");
    EXPECT_GT(Now(id)->ItemUpgradeLevel + Now(id)->ItemUpgradeExp, 0);
    int left = 0;
    for (auto& thing : InventoryDataHandler::Instance().Things(ItemSlot::Accessory)) left += thing.IsWorn();
    EXPECT_EQ(left, worn);
    EXPECT_FALSE(smith->materialSlots[0]->thing);
}

struct SpareJewels : WithThings {};

TEST_F(SpareJewels, WhatOneWouldRatherWearIsNotChosenByItself) {
    constexpr int copper = 201, silver = 202, bead = 211;
    for (int rings : {3, 1}) {
        int worn = 0;
        Own([&](auto&, sandbox::Belongings& own) {
            auto add = [&](int kind) {
                own.accessories.push_back(sandbox::Belongings::New<sandbox::OwnedAccessory>(servers.store, kind));
            };
            own.accessories.clear();
            add(silver);
            add(bead);
            for (int i = 0; i < rings; i++) add(copper);
            own.accessories[0].place = 1;
            worn = own.accessories[0].id;
        });
        BenchScreen::OpenWith("BlacksmithAccessoryUpgrade", Thing::Find(ItemSlot::Accessory, worn));
        Hands::WaitToSee("EnrollmentButton");
        Press("EnrollmentButton");
        Loop::Run(3);
        std::string chosen;
        for (auto& slot : Screens().Open<AccessoryUpgrade>("BlacksmithAccessoryUpgrade")->materialSlots)
            if (slot->thing) chosen += slot->thing.Name() + ", ";
        EXPECT_EQ(chosen, rings > 1 ? "Copper Ring, Copper Ring, " : "") << "a second ring and the necklace stay";
        if (rings > 1) continue;
        EXPECT_EQ(Message(), "You have better gear in your bag. Put it on first.");
    }
}

TEST_F(SmithsJewels, CharmsRaiseALegendOrBreakIt) {
    auto smith = OpenFor<AccessoryUpgrade>("BlacksmithAccessoryUpgrade", "Necklace of Dawn");
    int id = smith->mainSlot->thing.Id();
    ASSERT_EQ(Now(id)->ItemUpgradeLevel, 10);
    enum { OrdinaryCharm, GoldenCharm, PerfectCharm };  // their places on the panel
    constexpr int ordinaryCharmKind = 563;
    for (auto& thing : InventoryDataHandler::Instance().Things(ItemSlot::Material))
        if (thing.materialItemData->material_EquipmentID == ordinaryCharmKind)
            thing.materialItemData->materialCount = 0;
    smith->ChooseCharm(OrdinaryCharm);
    Loop::Run(3);
    EXPECT_TRUE(Node::FindActive("buyButton"));
    smith->ChooseCharm(PerfectCharm);
    Loop::Run(3);
    EXPECT_FALSE(Node::FindActive("buyButton"));
    EXPECT_EQ(smith->chanceText->text, "100%");
    Start(true);  // unasked, as this charm never fails
    EXPECT_EQ(Now(id)->ItemUpgradeLevel, 11);
    smith->ChooseCharm(OrdinaryCharm);
    smith->OnUpgradeShieldItemClick();
    sandbox::Deal::forcedLuck = -1;
    Hands::Tap("startButton");
    Says("Ultimate upgrade failed.");
    EXPECT_EQ(Now(id)->ItemUpgradeLevel, 11) << "the shield held";
    smith->OnUpgradeShieldItemClick();  // takes the shield off again
    Hands::Tap("startButton");
    Hands::Tap("YesButton");
    Says("Item was destroyed because reinforcement failed.");
    EXPECT_FALSE(Thing::Find(ItemSlot::Accessory, id));
}

TEST_F(SmithsJewels, WhoTapsOnAndOnAtTheSameSpotOnlyUpgrades) {
    auto smith = OpenFor<AccessoryUpgrade>("BlacksmithAccessoryUpgrade", "Necklace of Noon");
    int id = smith->mainSlot->thing.Id(), before = Now(id)->ItemUpgradeLevel;
    auto options = [&] {
        std::string all;
        for (auto& line : Now(id)->SubOptions) all += Now(id)->SubOptionContents(line.OptionKinds, line.Value);
        return all;
    };
    std::string had = options();
    sandbox::Deal::forcedLuck = 1;
    Vec2 spot = SceneView::MiddleOnScreen(*smith->startButton->node);
    for (int taps = 0; taps < 24; taps++) {
        Input::TapAt(spot);
        Loop::Run(35);
        ASSERT_FALSE(UIScreenManager::Instance()->IsVisible("BlacksmithAccessoryGivingOptions"));
    }
    EXPECT_GT(Now(id)->ItemUpgradeLevel, before + 1);
    EXPECT_EQ(options(), had);
}

TEST_F(SmithsJewels, OneIsPromotedAndGainsOptionsAndInherits) {
    auto smith = OpenFor<AccessoryEvolution>("BlacksmithAccessoryEvolution", "Bead Necklace");
    int id = smith->mainSlot->thing.Id();
    EXPECT_EQ(smith->resultSlot->thing.Name(), "") << "another one comes, not this one";
    EXPECT_EQ(smith->hint->text, "Bead Necklace");
    sandbox::Deal::forcedLuck = 1;
    Hands::Tap("startButton");
    Hands::Tap("YesButton");
    Hands::WaitToSee("close");
    EXPECT_EQ(Node::FindActive("afterText")->Get<Text>()->text,
              "It evolved from <color=#CFE0DCFF>[Normal]</color> to <color=#CC9BF5FF>[Rare]</color>!\nHP + 8%");
    Hands::Tap("close");
    EXPECT_EQ(Now(id)->ItemName, "Amber Necklace");
    smith->OnBack();

    auto scrolls = OpenFor<AccessoryGivingOptions>("BlacksmithAccessoryGivingOptions", "Necklace of Dawn");
    std::string cost = scrolls->goldText->text, options = scrolls->optionTexts[0]->text;
    ASSERT_NE(options, "");
    Hands::Tap("startButton");
    Hands::Tap("NoButton");
    Loop::Run(60);
    EXPECT_EQ(scrolls->optionTexts[0]->text, options);
    EXPECT_EQ(Now(scrolls->mainSlot->thing.Id())->UpgradeTryCount, 0) << "what it has is not lost unasked";
    Hands::Tap("startButton");
    Hands::Tap("YesButton");
    Hands::WaitToSee("close");
    EXPECT_TRUE(Node::FindActive("beforeText")->Get<Text>()->text.starts_with(options)) << "to compare";
    Hands::Tap("close");
    Loop::Run(5);
    EXPECT_EQ(Now(scrolls->mainSlot->thing.Id())->UpgradeTryCount, 1);
    EXPECT_NE(scrolls->goldText->text, cost) << "the next one is dearer";
    scrolls->OnBack();

    auto mayInherit = [&](const char* name) {
        return ThingWork::PanelsForNextWork(Owned(name)).Contains("BlacksmithAccessoryDemise");
    };
    EXPECT_TRUE(mayInherit("Necklace of Noon"));
    EXPECT_FALSE(mayInherit("Ring of the Wild Hunt")) << "a companion's: there is none from which it could";
    auto heir = OpenFor<AccessoryDemise>("BlacksmithAccessoryDemise", "Necklace of Noon");
    int main = heir->mainSlot->thing.Id();
    Hands::Tap("startButton");
    Says("There is no material item.");
    heir->Take(Owned("Necklace of Dawn"));
    Loop::Run(3);
    double promised = heir->resultSlot->thing.accessoryData->MainOption.Value;
    Start(true);
    EXPECT_EQ(Now(main)->ItemUpgradeLevel, 7);
    EXPECT_EQ(Now(main)->MainOption.Value, promised);
    EXPECT_FALSE(Owned("Necklace of Dawn"));
}

TEST_F(SmithsJewels, NewOnesAreMadeAndPuzzlesFilled) {
    int before = InventoryDataHandler::Instance().Things(ItemSlot::Accessory).Count();
    UIScreenManager::Instance()->Show("BlacksmithAccessoryFabricationPanel");
    auto making = UIScreenManager::Instance()->Open<AccessoryFabrication>("BlacksmithAccessoryFabricationPanel");
    ASSERT_TRUE(making);
    making->OnArrowButtonClick(true);
    sandbox::Deal::forcedLuck = 1;
    Hands::Tap("startButton");
    Hands::Tap("YesButton");
    Hands::WaitToSee("Card2");
    EXPECT_FALSE(Node::FindActive("Card3"));
    EXPECT_EQ(making->CreateSuccessPopUp->accessorySlotList[0]->itemSlot->backgroundImage->sprite,
              Sprites::Find("renewuiresource", "NORMAL"));
    Hands::WaitFor("all to be open", [] {
        Hands::Tap("OpenButton");
        return bool(Node::FindActive("ToUpgradeButton"));
    });
    Input::Press("Escape");
    ASSERT_TRUE(making) << "it leads out of the cards only";
    Hands::Tap("guideOpener");
    struct {
        const char *recipe, *material, *places;
    } ways[] = {
        {"Normal", "First", " Mine Merchant"}, {"Normal", "Fourth", " Mine"}, {"Unique", "First", " Processing"}};
    for (auto& [recipe, material, places] : ways) {
        Hands::Tap(std::string("MaterialDropGuideWindow/Recipes/") + recipe);
        Hands::Tap(std::string("MaterialDropGuideWindow/Materials/") + material);
        Loop::Run(3);
        std::string shown;
        for (auto& button : making->guideButtons)
            if (button->Active()) shown += " " + button->name;
        EXPECT_EQ(shown, places) << recipe << material;
    }
    Input::Press("Escape");
    EXPECT_FALSE(Node::FindActive("Card2"));
    EXPECT_EQ(InventoryDataHandler::Instance().Things(ItemSlot::Accessory).Count(), before + 2);
    Hands::Tap("guideOpener");
    Hands::Tap("MaterialDropGuideWindow/Recipes/Normal");
    Hands::Tap("Places/Merchant");
    Hands::WaitFor("the ore that is missing", [] {
        auto merchant = Node::FindActive("MerchantPanel");
        return merchant && std::ranges::any_of(merchant->GetAllInChildren<Text>(),
                                               [](auto& text) { return text->text == "Iron Ore"; });
    });
    UIScreenManager::Instance()->AllBack();
    Loop::Run(3);

    auto puzzle = OpenFor<AccessoryPuzzleProduction>("BlacksmithAccessoryPuzzle", "");
    puzzle->SetPuzzle(1, "Myth");
    puzzle->Take(Owned("Silver Ring"));
    Says("Only Legendary accessories fit here.");
    puzzle->OnObtainButtonClick();
    Says("The puzzle piece is not complete.");
    puzzle->Take(Owned("Necklace of Dawn"));
    Loop::Run(3);
    sandbox::Deal::forcedLuck = 1;
    Hands::Tap("startButton");
    Hands::Tap("NoButton");  // the question warns that the necklace's upgrades would be lost
    Hands::Tap("startButton");
    Hands::Tap("YesButton");
    Says("Piece 1 is in place.");
    EXPECT_EQ(GameDictionary::puzzleNeedMaterials.Find(1)->materialCounts[0], 1);
    EXPECT_FALSE(puzzle->covers9[0]->IsActiveIgnoringParents());
    EXPECT_FALSE(Owned("Necklace of Dawn"));

    puzzle->SetPuzzle(3, "Transcendent");
    constexpr int fragment = 931;
    for (auto& thing : InventoryDataHandler::Instance().Things(ItemSlot::Material))
        if (thing.materialItemData->material_EquipmentID == fragment) puzzle->Take(thing);
    Loop::Run(3);
    Hands::Tap("startButton");
    Says("Piece 1 is in place.");
    EXPECT_TRUE(puzzle->mainSlot->thing) << "the next fragment";

    bool wasShown = std::exchange(GameInformation::IsZuvevFragmentTutorialAll, false);
    // During the tutorial the panel only shows that a piece is placed; nothing is used up.
    GameInformation::Tutorialing = true;
    int held = InventoryDataHandler::Instance().OwnedMaterialCount(fragment);
    puzzle->SetPuzzle(1, "Myth");
    GameDictionary::puzzleNeedMaterials.Find(1)->Reset();
    puzzle->OnStartButtonClick();
    Says("Piece 1 is in place.");
    GameInformation::Tutorialing = false;
    GameInformation::IsZuvevFragmentTutorialAll = wasShown;
    EXPECT_FALSE(puzzle->covers9[0]->IsActiveIgnoringParents());
    EXPECT_EQ(InventoryDataHandler::Instance().OwnedMaterialCount(fragment), held);
}

TEST_F(SmithsJewels, AHeldArrowCountsOnAndStopsWhereItIsLetGo) {
    constexpr const char* panel = "BlacksmithAccessoryFabricationPanel";
    UIScreenManager::Instance()->Show(panel);
    Loop::Run(40);
    auto count = UIScreenManager::Instance()->Open<AccessoryFabrication>(panel)->ProductionMultiCountText;
    Vec2 more = SceneView::MiddleOnScreen(*count->node->Parent()->Find("More"));
    auto finger = [&](TouchEvent::Phase phase) {
        ScreenEvents events;
        events.touches.push_back({0, phase, more});
        Input::ProcessEvents(events);
    };
    finger(TouchEvent::Phase::Begin);
    Loop::Run(60);
    std::string reached = count->text;
    EXPECT_GT(std::stoi(reached), 3);
    finger(TouchEvent::Phase::End);
    Loop::Run(30);
    EXPECT_EQ(count->text, reached);
    Input::TapAt(more);
    EXPECT_EQ(std::stoi(count->text), std::stoi(reached) + 1);
    finger(TouchEvent::Phase::Begin);
    Loop::Run(120);
    finger(TouchEvent::Phase::End);
    Loop::Run(3);
    EXPECT_EQ(count->text, "10");
    auto looksOpen = [&](const char* arrow) { return count->node->Parent()->Find(arrow)->Get<Button>()->interactable; };
    EXPECT_FALSE(looksOpen("More"));  // at most ten can be made at once
    Hands::Tap("Less");
    EXPECT_EQ(count->text, "9");
    EXPECT_TRUE(looksOpen("More"));
}
