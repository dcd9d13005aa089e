// Fusion, reforging, transcendence and raid pieces at the smith, through their panels and the local server.
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "game/core/state/Currency.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/reforge/BlacksmithDemiseScreen.h"
#include "game/items/reforge/BlacksmithFusionScreen.h"
#include "game/items/reforge/BlacksmithRaidUpgrade.h"
#include "game/items/reforge/BlacksmithReforgeScreen.h"
#include "game/items/reforge/BlacksmithTranscendenceScreen.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Deal.h"
#include "tests/Playing.h"

struct SmithsGreatWorks : Playing {
    void SetUp() override {
        Playing::SetUp();
        PlayAs("rich");
    }
    void TearDown() override {
        sandbox::Deal::forcedLuck = 0;
        Playing::TearDown();
    }
    static Thing Owned(const std::string& name) {  // the first one that is not worn
        for (int kind : {ItemSlot::Weapon, ItemSlot::Armor})
            for (auto& thing : InventoryDataHandler::Instance().Things(kind))
                if (thing.Name() == name && !thing.IsWorn()) return thing;
        return {};
    }
    template <class T>
    Ref<T> OpenFor(const char* panel, const std::string& name) {
        BenchScreen::OpenWith(panel, Owned(name));
        Hands::WaitToSee("startButton");
        return UIScreenManager::Instance()->Open<T>(panel);
    }
    void Refused(const std::string& words) {
        Hands::Tap("startButton");
        EXPECT_EQ(Message(), Localization::Localize(words));
        Hands::Tap("OkayButton");
    }
    void Start(bool success) {
        sandbox::Deal::forcedLuck = success ? 1 : -1;
        Hands::Tap("startButton");
        Hands::WaitToSee("close");
        EXPECT_EQ(bool(Node::FindActive("succeeded")), success);
        Hands::Tap("close");
        Loop::Run(30);
    }
    int Held(int kind) { return InventoryDataHandler::Instance().OwnedMaterialCount(kind); }
};

TEST_F(SmithsGreatWorks, AFailedFusionCostsTheStoneAndASuccessGivesTheNextSet) {
    constexpr int stone = 3, kindOfStone = 684, shield = 310;
    auto smith = OpenFor<BlacksmithFusionScreen>("BlacksmithFusionSystemPanel", "Miller Sword");
    ASSERT_TRUE(smith);
    int id = smith->mainSlot->thing.Id();
    Refused("Select a level token");
    smith->ChooseStone(stone);
    Hands::WaitFor("the preview", [&] { return bool(smith->resultSlot->thing); });
    Loop::Run(3);
    EXPECT_EQ(smith->resultSlot->thing.Name(), "Iron Sword");
    EXPECT_EQ(smith->chanceText->text, "30%");

    int stones = Held(kindOfStone), shields = Held(shield);
    servers.game.injectedFaults = {{"renew_Fuse_Equipment", sandbox::Fault::None, 200, "<html>"}};
    Hands::Tap("startButton");
    Message();  // the answer cannot be read: neither success nor failure is shown
    EXPECT_FALSE(Node::FindActive("UpgradeSucessFusionPanel"));
    Hands::Tap("OkayButton");
    errors.clear();
    servers.game.injectedFaults = {{"renew_Fuse_Equipment", {}, 200, R"({"fuseEquipment":{"retCode":-109}})"}};
    Start(false);  // -109 is another code for a failed try
    Start(false);
    EXPECT_EQ(Held(kindOfStone), stones - 1);
    EXPECT_EQ(Thing::Find(ItemSlot::Weapon, id).Name(), "Miller Sword");
    smith->OnShieldClick();
    Start(false);
    EXPECT_EQ(Held(shield), shields - 1);
    EXPECT_EQ(Held(kindOfStone), stones - 1);

    // The server does the work, but its answer is lost.
    servers.game.injectedFaults.push_back({"renew_Fuse_Equipment", sandbox::Fault::CutShort});
    Start(true);
    EXPECT_EQ(Thing::Find(ItemSlot::Weapon, id).Name(), "Iron Sword");
    EXPECT_EQ(Held(kindOfStone), stones - 2) << "paid once";
    EXPECT_FALSE(smith->mainSlot->thing);
}

TEST_F(SmithsGreatWorks, TheButtonForThePartInViewIsMarked) {
    auto smith = OpenFor<BlacksmithFusionScreen>("BlacksmithFusionSystemPanel", "Miller Sword");
    auto isMarked = [&](int part) {
        Loop::Run(3);
        return smith->jumps[part]->node->Parent()->Get<Image>()->sprite ==
               Sprites::Find("renewuiresource", "button_Selected");
    };
    EXPECT_TRUE(isMarked(0));
    int last = smith->itemViewer->Shown().Count() - 1;  // too short to reach the top of the view
    Hands::Tap("JumpTo" + std::to_string(last));
    EXPECT_TRUE(isMarked(last));
    EXPECT_FALSE(isMarked(0));
    smith->itemViewer->OnClickMainNaviButton(0);  // as if a finger had scrolled back
    EXPECT_TRUE(isMarked(0));
}

TEST_F(SmithsGreatWorks, ASecondTapOnAFailuresOkBeginsNoNewTry) {
    constexpr int stone = 3, kindOfStone = 684;
    auto smith = OpenFor<BlacksmithFusionScreen>("BlacksmithFusionSystemPanel", "Miller Sword");
    smith->ChooseStone(stone);
    sandbox::Deal::forcedLuck = -1;
    Hands::Tap("startButton");
    Hands::WaitToSee("close");
    int stones = Held(kindOfStone);
    smith->startButton->node->SetAnchoredPosition({0, -264});  // as if both buttons lay in one place
    Vec2 ok = SceneView::MiddleOnScreen(*Node::FindActive("close")),
         start = SceneView::MiddleOnScreen(*smith->startButton->node);
    for (int tap : {1, 2}) {
        Input::TapAt((ok + start) * .5f);  // the tap hits both buttons
        Loop::Run(10 * tap);
        EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("UpgradeSucessFusionPanel")) << tap;
    }
    Hands::WaitForAnswers();
    EXPECT_EQ(Held(kindOfStone), stones);
    Input::TapAt((ok + start) * .5f);
    Hands::WaitToSee("close");
    EXPECT_EQ(Held(kindOfStone), stones - 1) << "who has seen it goes on";
}

TEST_F(SmithsGreatWorks, APieceIsReforgedAndGainsAStar) {
    auto smith = OpenFor<BlacksmithReforgeScreen>("BlacksmithReforgePanel", "Comet Sword");
    int id = smith->mainSlot->thing.Id();
    Refused("mSelect_DailyMaterial_Reforge");
    smith->ChooseStone(0);
    Loop::Run(3);
    EXPECT_EQ(smith->expBarText->text, "100%") << "as many as are useful";
    Start(true);
    EXPECT_EQ(Thing::Find(ItemSlot::Weapon, id).Piece()->currentExp, 700);
    Hands::Tap("goNextProcessButton");
    Hands::WaitFor("the next work", [] {
        return bool(UIScreenManager::Instance()->Open<BlacksmithTranscendenceScreen>("BlacksmithTranscendencePanel"));
    });
    Loop::Run(5);
    auto next = UIScreenManager::Instance()->Open<BlacksmithTranscendenceScreen>("BlacksmithTranscendencePanel");
    next->ChooseStone(0);
    next->OnMainClick();
    next->Take(Thing::Find(ItemSlot::Weapon, id));
    Loop::Run(3);
    EXPECT_TRUE(next->stoneMarks[1]->IsActiveIgnoringParents()) << "each piece comes with the sage stone";
    int stars = Thing::Find(ItemSlot::Weapon, id).Piece()->itemUpgradeLevel;
    Start(true);
    EXPECT_EQ(Thing::Find(ItemSlot::Weapon, id).Piece()->itemUpgradeLevel, stars + 1);
}

TEST_F(SmithsGreatWorks, WhatIsMissingIsBoughtAtThePriceShown) {
    auto smith = OpenFor<BlacksmithReforgeScreen>("BlacksmithReforgePanel", "Comet Sword");
    constexpr int honey = 775;
    int owned = Held(honey), diamonds = GameInformation::PlayerGem();
    smith->ChooseStone(4);
    Loop::Run(3);
    EXPECT_LT(smith->previewExpBarImage->fillAmount, 1);
    Hands::Tap("buyButton");
    Hands::WaitToSee("OneTouch");
    Loop::Run(3);
    std::string offer = Node::FindActive("oneTouchText")->Get<Text>()->text;
    Hands::Tap("OneTouch");
    Hands::WaitFor("the honey", [&] { return Held(honey) > owned; });
    Loop::Run(5);
    EXPECT_FALSE(Node::FindActive("OneTouch"));
    EXPECT_NE(offer.find(std::to_string(Held(honey) - owned)), std::string::npos) << offer;
    EXPECT_NE(offer.find(std::to_string(diamonds - GameInformation::PlayerGem())), std::string::npos) << offer;
    EXPECT_EQ(smith->expBarText->text, "100%") << "it lies there already";
}

TEST_F(SmithsGreatWorks, RaidPiecesAreRaisedAndInherited) {
    using Label = ItemSlotForDim::DimType;
    auto smith = OpenFor<BlacksmithRaidUpgrade>("BlacksmithRaidUpgrade", "");
    EXPECT_EQ(smith->itemViewer->dimTypeOf(Owned("Ancient Sword")), Label::NONE);
    EXPECT_EQ(smith->itemViewer->dimTypeOf(Owned("Golem Sword")), Label::NOTEXT) << "nothing is made of it";
    smith->Take(Owned("Ancient Sword"));
    Loop::Run(3);
    int second = smith->needSlots[1]->EquipmentId(), other = smith->otherSlot->EquipmentId();
    EXPECT_NE(second, other);
    Hands::Tap("materialChangeBtn");
    Loop::Run(3);
    EXPECT_EQ(smith->needSlots[1]->EquipmentId(), other);
    EXPECT_EQ(smith->otherSlot->EquipmentId(), second);
    auto piece = Owned("Ancient Sword").Piece();
    int level = std::exchange(piece->itemLevel, 1);  // as if the server had changed the piece meanwhile
    UIScreenManager::Redraw();
    Loop::Run(3);
    EXPECT_FALSE(smith->resultSlot->thing);
    piece->itemLevel = level;
    smith->SetIsCreate(false);
    smith->Take(Owned("Golem Sword"));
    Loop::Run(3);
    int golem = smith->mainSlot->thing.Id(), before = smith->mainSlot->thing.Piece()->itemUpgradeLevel;
    sandbox::Deal::forcedLuck = 1;
    Hands::Tap("startButton");
    Hands::Tap("YesButton");
    Hands::WaitToSee("close");
    Hands::Tap("close");
    EXPECT_EQ(Thing::Find(ItemSlot::Weapon, golem).Piece()->itemUpgradeLevel, before + 1);
    smith->OnBack();

    auto heir = OpenFor<BlacksmithDemiseScreen>("BlacksmithDemisePanel", "Demon Sword");
    int demon = heir->mainSlot->thing.Id();
    Refused("There is no material item.");
    auto label = heir->itemViewer->dimTypeOf(Thing::Find(ItemSlot::Weapon, golem));
    EXPECT_EQ(label, Label::NONE) << "it can be taken";
    heir->Take(Thing::Find(ItemSlot::Weapon, golem));
    Hands::Tap("startButton");
    Hands::Tap("NoButton");  // it has a gem, which would be lost
    EXPECT_TRUE(Thing::Find(ItemSlot::Weapon, golem));
    Hands::Tap("startButton");
    Hands::Tap("YesButton");
    Hands::WaitToSee("close");
    Hands::Tap("close");
    EXPECT_EQ(Thing::Find(ItemSlot::Weapon, demon).Piece()->itemUpgradeLevel, before + 1);
    EXPECT_FALSE(Thing::Find(ItemSlot::Weapon, golem));
}
