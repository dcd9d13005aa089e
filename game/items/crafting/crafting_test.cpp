// Making things in each panel, with the local server: what is used up, what comes out, and what a failed try costs.
#include "engine/ui/Controls.h"
#include "game/core/tables/Recipes.h"
#include "game/items/crafting/CraftingScreen.h"
#include "game/items/crafting/ItemExtractionScreen.h"
#include "game/items/crafting/MaterialProcessingScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/results/Result.h"
#include "game/items/slots/BagSlots.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"
#include "tests/Playing.h"

using namespace Hands;
using sandbox::Fault;

struct Crafting : Playing {
    InventoryDataHandler& bags = InventoryDataHandler::Instance();

    void TearDown() override {
        sandbox::Deal::forcedLuck = 0;
        Playing::TearDown();
    }
    static int Kind(const std::string& name) {
        for (auto& kind : sandbox::Catalogue::Materials())
            if (kind.name == name) return kind.id;
        ADD_FAILURE() << "there is no " << name;
        return 0;
    }
    void Have(std::initializer_list<std::pair<const char*, int>> materials) {
        auto own = sandbox::Belongings::Of(servers.store, Character());
        own.materials.clear();
        for (auto& [name, count] : materials) sandbox::Belongings::Add(servers.store, own.materials, Kind(name), count);
        own.Save(servers.store, Character());
        bags.MarkBagsStale(InventoryDataHandler::everything);
        Wait(bags.LoadInventoryData());
    }
    int Held(const std::string& name) { return bags.OwnedMaterialCount(Kind(name)); }
    template <class T>
    Ref<T> Open(const char* panel) {
        UIScreenManager::Instance()->Show(panel);
        Loop::Run(30);
        return UIScreenManager::Instance()->Open<T>(panel);
    }
    void Agree() {
        Tap("YesButton");
        WaitToSee("close");
        Tap("close");
        Loop::Run(5);
    }
};

TEST_F(Crafting, FragmentsBecomeStonesAndOresUniqueOnes) {
    Play();
    Have({{"Life Fragment", 250}, {"Iron Ore", 230}});
    Ref<Button> make = Open<CraftingScreen>("CraftingPanel")->craftingSlots[0]->createButton;
    WaitFor("the costs", [&] { return make->interactable; });
    servers.game.injectedFaults = {{"renew_Craft2", Fault::CutShort}};  // the answer is lost once
    Input::Tap(make->node);
    Agree();
    EXPECT_EQ(Held("Archer Evolution Stone"), 1);
    EXPECT_EQ(Held("Life Fragment"), 50);
    EXPECT_FALSE(make->interactable);
    UIScreenManager::Instance()->ForceHide("CraftingPanel");

    Open<ActiveScreen>("BlacksmithMateriaProcessing");
    Tap("More");
    Loop::Run(2);
    Tap("Make");
    Agree();
    EXPECT_EQ(Held("Unique Iron Ore"), 2);
    EXPECT_EQ(Held("Iron Ore"), 30);
    Tap("Make");
    EXPECT_EQ(Message(), "You don't have enough materials.");
    Tap("OkayButton");
}

TEST_F(Crafting, RecipesTakeTheirMaterialsAlsoWhenNothingSucceeds) {
    Play();
    auto& info = GameDictionary::materialProcessingInfo;
    int category = info.GetCategory(0), ways = info.GetExchangeIds(category, 1)[0];
    auto need = info.GetNeedData(category, ways)[0], made = info.GetMakeData(category, ways)[0];
    for (int fate : {1, -1}) {
        Have({{need.equipmentName.c_str(), 2 * need.itemCount + 1}});
        auto screen = Open<MaterialProcessingScreen>("MaterialProcessingPanel");
        screen->ShowTargetItem(0, 1);
        Loop::Run(2);
        Tap("plusButton");
        Loop::Run(2);
        EXPECT_EQ(screen->countText->text, "2");
        sandbox::Deal::forcedLuck = fate;
        Tap("Process");
        Tap("YesButton");
        WaitToSee("close");
        EXPECT_NE(UIScreenManager::Instance()
                      ->Open<ResultScreen>("ProcessingResultPanel")
                      ->afterText->text.find(fate > 0 ? "2 succeeded, 0 failed" : "0 succeeded, 2 failed"),
                  std::string::npos);
        Tap("close");
        Loop::Run(5);
        EXPECT_EQ(Held(need.equipmentName), 1);
        EXPECT_EQ(Held(made.equipmentName), fate > 0 ? 2 * made.itemCount : 0);
        UIScreenManager::Instance()->ForceHide("MaterialProcessingPanel");
        Loop::Run(3);
    }
}

TEST_F(Crafting, AmongSeveralMaterialsThePlayerChooses) {
    Play();
    Have({{"Iron Ore", 16}, {"Silver Ore", 7}});
    auto screen = Open<MaterialProcessingScreen>("MaterialProcessingPanel");
    screen->ShowRecipeFor(Kind("Fusion Stone Shard"));
    Loop::Run(2);
    Tap("Process");  // no material is chosen yet, so the panel asks
    Loop::Run(20);
    Tap("Way2");
    Loop::Run(20);
    Tap("Process");
    Agree();
    EXPECT_EQ(Held("Silver Ore"), 4);
    EXPECT_EQ(Held("Iron Ore"), 16);
}

TEST_F(Crafting, SparePiecesFillTheGaugeAndWornOnesStay) {
    PlayAs("rich");
    Open<InventorySystemScreen>("InventorySystemPanel");
    auto screen = Open<ItemExtractionScreen>("ItemExtractionPanel");
    Thing spare, worn;
    for (auto& weapon : bags.Things(ItemSlot::Weapon)) (weapon.IsWorn() ? worn : spare) = weapon;
    EXPECT_TRUE(screen->Take(worn));
    EXPECT_EQ(Message(), Localization::Localize("This item is being equipped"));
    Tap("OkayButton");
    screen->Take(spare);
    EXPECT_EQ(screen->BagItemMarkFor(spare), BagItemMark::Checked);
    Refuse("ItemExtraction/ItemExtraction", "ItemExtraction");
    Tap("actionButton");
    Message();
    Tap("OkayButton");
    EXPECT_TRUE(Thing::Find(spare.Kind(), spare.Id()));
    EXPECT_EQ(screen->BagItemMarkFor(spare), BagItemMark::Checked) << "still picked";
    Tap("actionButton");
    WaitFor("the piece to go", [&] { return !Thing::Find(spare.Kind(), spare.Id()); });
    Loop::Run(5);
    EXPECT_NE(screen->percentText->text, "0.00%");
    auto bag = UIScreenManager::Instance()->Open<InventorySystemScreen>("InventorySystemPanel");
    Tap("Way1");
    Loop::Run(5);
    EXPECT_EQ(bag->Tab(), ItemSlot::Material);
    screen->OnBack();
    EXPECT_EQ(bag->Tab(), ItemSlot::Weapon) << "what the bench before worked on";
    errors.clear();
}

TEST_F(Crafting, AFailedBrewCostsItsHerbs) {
    Play();
    Have({{"Borage", 45}, {"Thyme", 12}});
    Open<ActiveScreen>("PotionManufacturePanel");
    for (int fate : {-1, 1}) {
        sandbox::Deal::forcedLuck = fate;
        Tap("Brew");
        WaitToSee("close");
        EXPECT_EQ(bool(Node::FindActive("succeeded")), fate > 0);
        Tap("close");
        Loop::Run(3);
    }
    EXPECT_EQ(Held("Borage"), 5);
    EXPECT_EQ(Held("Thyme"), 2);
    auto potions = bags.Things(ItemSlot::Consumable);
    EXPECT_TRUE(std::any_of(potions.begin(), potions.end(),
                            [](auto& potion) { return potion.Name() == "Blessed Potion(Exp)"; }));
    Tap("Brew");
    EXPECT_EQ(Message(), "You don't have enough materials.");
    Tap("OkayButton");
}
