// The item window: extra options, boxes, and where a missing material comes from.
#include "game/core/stage/GameManager.h"
#include "game/core/tables/Recipes.h"
#include "game/core/tables/Shop.h"
#include "game/economy/merchant/MerchantGoods.h"
#include "game/flow/hub/LobbyGrowthHints.h"
#include "game/items/Things_test.h"
#include "game/items/blacksmith/ThingBench.h"
#include "game/items/crafting/ItemExtractionScreen.h"
#include "game/items/detail/Previews.h"
#include "game/items/detail/ThingWork.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/equipment/TierOption.h"
#include "game/items/rewards/ItemPopups.h"
#include "game/items/sources/RequirementNavScreen.h"
#include "sandbox/battle/stage/Loot.h"
#include "sandbox/core/Tables.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Parcel.h"

using namespace Hands;
using sandbox::Deal;

struct Window : WithThings {
    void Open(int id) {
        OpenBag();
        TapThing(id);
        WaitToSee("ItemDetailWindowPanel");
    }
    void Have(std::initializer_list<int> kinds, int count) {
        Own([&](auto&, sandbox::Belongings& own) {
            own.materials.clear();
            for (int kind : kinds)
                own.materials.push_back(sandbox::Belongings::New<sandbox::Owned>(servers.store, kind, 0, count));
        });
    }
    // Opens a sword with these extra options and taps the place of the third one. Returns the sword's id.
    int OpenThirdOption(std::vector<sandbox::Line> options, std::initializer_list<int> stones, int count) {
        constexpr int ancientSword = 111;
        int sword = 0;
        Own([&](auto&, sandbox::Belongings& own) {
            own.pieces = {NewPiece(ancientSword, 7)};
            own.pieces[0].lines = options;
            sword = own.pieces[0].id;
        });
        Have(stones, count);
        Open(sword);
        Press("ItemDetailWindowPanel/Window/Right/Options/Option3");
        return sword;
    }
    static void WaitForTheMerchant() {
        WaitFor("the merchant's list", [] { return !MerchantGoods::goods[MerchantGoods::Materials].empty(); });
    }
};

TEST_F(Window, ALineIsOpenedAndExchangedAndStaysOne) {
    constexpr int additionalStone = 692, restructureStone = 691;
    const int sword = OpenThirdOption({}, {additionalStone, restructureStone}, 20);
    auto lines = [&] {
        auto known = TierOptionDataHandler::Instance().GetOption(1, sword);
        return known ? known->lines : List<TierOption::Line>();
    };
    Press("m_yesButton");
    WaitFor("the line", [&] { return lines().Count() == 1; });
    TierOption::Line first = lines()[0];
    EXPECT_EQ(first.index, 3);

    Press("ItemDetailWindowPanel/Window/Right/Options/Option3");
    Loop::Run(20);
    Screens().Open<CustomPopupScreen>("CustomPopupPanel")->m_buttonList[1]->Press();  // changes the kind of option
    Press("m_yesButton");
    WaitFor("another line", [&] { return lines().Count() && lines()[0].optionName != first.optionName; });
    EXPECT_EQ(lines().Count(), 1) << "the old one is gone";
    EXPECT_EQ(Piece(sword)->lines.size(), 1u);
}

TEST_F(Window, WhoRerollsAValueReadsBeforeThatItCanGetWorse) {
    constexpr int alterationStone = 693;
    const int sword =
        OpenThirdOption({{.number = 3, .kind = 1, .type = 1, .level = 1, .value = .9}}, {alterationStone}, 20);
    Loop::Run(20);
    Screens().Open<CustomPopupScreen>("CustomPopupPanel")->m_buttonList[2]->Press();  // rerolls the value
    WaitToSee("m_yesButton");
    EXPECT_EQ(Screens().Open<CustomItemPopup>("CustomItemPopupPanel")->m_popupDescription->text,
              "This rerolls the option's value, for better or worse. Continue?");
    Press("m_yesButton");
    WaitFor("a worse value", [&] { return Piece(sword)->lines[0].value < .9; });
}

TEST_F(Window, AnOptionPastTheHighestLevelCostsAsMuchAsOneThere) {
    constexpr int restructureStone = 691, olderLevel = 12;  // older options can be above the highest level
    OpenThirdOption({{.number = 3, .kind = 1, .type = 1, .level = olderLevel, .value = .12}}, {restructureStone}, 20);
    Loop::Run(20);
    Screens().Open<CustomPopupScreen>("CustomPopupPanel")->m_buttonList[1]->Press();  // changes the kind of option
    Press("m_yesButton");
    WaitFor("the change", [&] { return Owned().OwnedCount(restructureStone) == 8; });
}

TEST_F(Window, TooFewStonesForALineAreOffered) {
    constexpr int additionalStone = 692;
    OpenThirdOption({}, {additionalStone}, 1);  // a new option takes more than one stone
    Press("m_yesButton");
    WaitToSee("DynamicErrorPanel");
    Press("OkayButton");
    WaitToSee("OptionStoneAdPopUpPanel");
    EXPECT_EQ(Owned().OwnedCount(additionalStone), 1);
}

TEST_F(Window, WhatWasInABoxLiesInTheBags) {
    constexpr int fragments = 317;
    constexpr int choice = 578;
    constexpr int smiths = 765;
    constexpr int ticket = 873;
    constexpr int diamonds = 1044;
    constexpr int chest = 1045;
    constexpr int tank = 315;
    constexpr int scroll = 651;
    constexpr const char* won = "ObtainPanel";
    struct {
        int kind, opened;
        List<std::string> taps;
        const char* outcome;
    } boxes[] = {{fragments, 1, {}, won},
                 {choice, 1, {"RewardSelectPanel/Window/Stones/Stone5/Cell", "claimButton"}, won},
                 {smiths, 1, {}, won},
                 {scroll, 1, {}, won},
                 {ticket, 2, {"Step1", "DynamicItemCountActionPanel/Window/Start"}, "DynamicGetMultiItemViewPanel"},
                 {diamonds, 1, {"YesButton"}, won},
                 {chest, 1, {}, "DynamicErrorPanel"}};
    auto& bags = InventoryDataHandler::Instance();
    for (auto& [kind, opened, taps, outcome] : boxes) {
        SCOPED_TRACE(kind);
        int id = 0, gems = Character().gems;
        std::size_t companions = Owned().companions.size();
        Own([&](auto&, sandbox::Belongings& own) {
            own.pieces = {NewPiece(11, 1)};
            own.materials = {sandbox::Belongings::New<sandbox::Owned>(servers.store, kind, 0, 10)};
            id = own.materials[0].id;
        });
        OpenBag();
        Screens().CallScreen("InventorySystemPanel", "OnMaterialTabButtonClick");
        Open(id);
        Press("ItemDetailWindowPanel/Window/Buttons/claimButton");
        for (auto& tap : taps) Press(tap);
        WaitToSee(outcome);
        Loop::Run(60);
        EXPECT_FALSE(Screens().IsVisible("ItemDetailWindowPanel"));
        EXPECT_EQ(bags.OwnedMaterialCount(kind), 10 - opened);
        EXPECT_EQ(bags.OwnedMaterialCount(tank), kind == choice ? 10 : 0);
        EXPECT_EQ(GameInformation::PlayerGem(), gems + (kind == diamonds ? 500 : 0));
        auto own = Owned();
        EXPECT_EQ(bags.Things(ItemSlot::Material).Count(), int(own.materials.size()));
        EXPECT_EQ(bags.Things(ItemSlot::Weapon).Count() + bags.Things(ItemSlot::Armor).Count(), int(own.pieces.size()));
        EXPECT_EQ(own.pieces.size(), kind == ticket ? 3u : kind == chest ? 2u : 1u);
        EXPECT_EQ(own.companions.size(), companions + (kind == scroll));
        Screens().AllBack();
        for (const char* panel : {won, "DynamicGetMultiItemViewPanel", "DynamicErrorPanel"}) Screens().ForceHide(panel);
        Loop::Run(10);
    }
}

TEST_F(Window, TheTicketShopIsOneTapAway) {
    Have({}, 0);
    ShowMaterialSources("Perfect Costume Enhancement Stone");
    Loop::Run(20);
    Press("Go");
    WaitFor("what it sells for tickets",
            [] { return Node::FindActive("PackgeItemPanel") && Node::FindActive("Row0/Ticket"); });
    for (int row = 0; auto title = Node::FindActive("Row" + std::to_string(row) + "/Title"); row++)
        EXPECT_NE(title->Get<Text>()->text, "Server Change Ticket") << "there is no other to go to";
}

TEST_F(Window, WhatTheMallSellsIsOneTapAway) {
    Have({}, 0);
    ShowMaterialSources("Gem Hammer");
    Loop::Run(20);
    Press("Go");
    WaitFor("its row in the mall", [] {
        for (int row = 0; row < 60; row++) {
            auto title = Node::FindActive("Row" + std::to_string(row) + "/Title");
            if (title && title->Get<Text>()->text == "Gem Hammer") return true;
        }
        return false;
    });
    EXPECT_FALSE(Screens().IsVisible("RequirementNavPanel"));
}

TEST_F(Window, WhatOldPiecesBecomeIsMadeWhereTheWayLeads) {
    Have({}, 0);
    for (std::string stone : {"Supreme Weapon Transcendental Stone", "Armor Transcendental Stone"}) {
        ShowMaterialSources(stone);
        Loop::Run(20);
        Press("Go");
        Loop::Run(30);
        auto panel = Screens().Open<ItemExtractionScreen>("ItemExtractionPanel");
        ASSERT_TRUE(panel);
        auto& made =
            panel->bodyObjects[0]->IsActiveIgnoringParents() ? panel->resultItemSlot : panel->productionItemSlot;
        EXPECT_EQ(made->thing.Name(), stone);
        EXPECT_FALSE(Screens().IsVisible("RequirementNavPanel"));
    }
    Press("ItemExtractionPanel/Window/CloseButton");
    EXPECT_FALSE(Screens().IsVisible("InventorySystemPanel")) << "nothing can be done with it alone";
}

TEST_F(Window, WhatIsMissingSaysWhereItComesFrom) {
    Have({}, 0);
    Screens().Show("GemStoneCreateSelectPanel");
    Loop::Run(30);
    Press("Kind2");  // sapphires lie on the second map
    WaitToSee("RequirementNavPanel");
    auto panel = Screens().Open<RequirementNavScreen>("RequirementNavPanel");
    EXPECT_EQ(panel->itemRequirementSlots[0]->source, (Source{Source::Stage, 22}));
    EXPECT_NE(panel->itemRequirementSlots[0]->source.Label().find("2-7"), std::string::npos);
    Press("Go");
    WaitForScene("WorldMap");
}

TEST_F(Window, WhatRecipesTakeCanBeHadWhereThePlayerIsSent) {
    ShowMaterialSources("Oak Wood");
    auto panel = Screens().Open<RequirementNavScreen>("RequirementNavPanel");
    WaitForTheMerchant();
    for (auto* book : {&GameDictionary::materialProcessingInfo, &GameDictionary::extractionItemChangeInfo})
        for (auto& [category, recipes] : book->exchangeDic)
            for (auto& [id, recipe] : recipes)
                for (auto& need : recipe.needDatas) {
                    SCOPED_TRACE(need.equipmentName);
                    panel->InitializeRequirementNavValues(need.equipmentName);
                    EXPECT_FALSE(panel->nowhere->IsActiveIgnoringParents());
                    for (auto& row : panel->itemRequirementSlots) {
                        if (!row->node->IsActiveIgnoringParents() || row->source.type != Source::Stage) continue;
                        auto loot = sandbox::Loot::Of(row->source.stage - 1);
                        EXPECT_TRUE(std::any_of(loot.begin(), loot.end(), [&](auto& prize) {
                            return prize.kind == need.equipmentId;
                        })) << row->source.Label();
                    }
                }
}

TEST_F(Window, WhateverIsSoldOrFoundHasASourceAndTheMerchantIsOne) {
    Have({}, 0);
    std::set<std::string> names{"Demons Horn", "Argos Horn", "Golem Fragment", "Spirit Iron", "Garnet"};
    auto products = sandbox::ReadTopicTables("shop")["itemNewListGroup"];
    constexpr int firstRow = 1;  // the one before names the columns
    for (int row = firstRow; row < products.Count(); row++) names.insert(products[row][1].AsText());
    for (auto& offer : GameDictionary::exchangeLimitedShopData->exchangeList)
        if (offer.baseInventoryType == ItemSlot::Material) names.insert(offer.resultEquipName);
    for (int stage = 0; stage < GameManager::MAX_STAGENUM; stage++)
        for (auto& prize : sandbox::Loot::Of(stage))
            if (prize.type == sandbox::Prize::Material) names.insert(sandbox::Amount{prize.kind}.Name());
    ShowMaterialSources("Sun Stone");
    auto panel = Screens().Open<RequirementNavScreen>("RequirementNavPanel");
    WaitForTheMerchant();
    for (auto& good : MerchantGoods::goods[MerchantGoods::Materials]) names.insert(good.item.itemName);
    for (auto& name : names) {
        panel->InitializeRequirementNavValues(name);
        EXPECT_FALSE(panel->nowhere->IsActiveIgnoringParents()) << name;
        List<Source> all;
        for (auto& row : panel->itemRequirementSlots)
            if (row->node->IsActiveIgnoringParents()) {
                EXPECT_FALSE(all.Contains(row->source)) << name << " " << row->source.Label();
                all.Add(row->source);
            }
    }
    panel->InitializeRequirementNavValues("Sun Stone");
    Loop::Run(5);
    Press("Go");
    WaitFor("his materials", [] {
        auto title = Node::FindActive("MerchantPanel") ? Node::FindActive("Row0/Title") : Ref<Node>();
        return title && title->Get<Text>()->text == "Oak Wood";
    });
}

TEST_F(Window, OffersAreComparedWithWhatIsWorn) {
    auto& worn = *EquipmentDataHandlerVer2::Instance().weaponSlot.Worn().weaponItemData;
    auto panel = Screens().Show("EquipmentDataPreviewPanel").As<EquipmentDataPreviewScreen>();
    auto& row = panel->rowTexts[0]->text;
    panel->SetDataForShopItem({{"weapon", worn.attackMinValue * 3, worn.attackMaxValue * 3}, {"potion"}});
    EXPECT_TRUE(row.ends_with("%!")) << row;
    panel->SetDataForShopItem({{"weapon", worn.attackMinValue / 3, worn.attackMaxValue / 3}});
    EXPECT_TRUE(row.ends_with(": lower")) << row;
}

TEST_F(Window, EveryWorkBeginsWithTheThing) {
    std::set<std::string> seen, needNone{"GemStoneCreateSelectPanel", "GemStoneRecyclePanel", "ItemExtractionPanel"};
    for (int kind : {1, 2, 5, 6, 8})
        for (auto& thing : InventoryDataHandler::Instance().Things(kind))
            for (auto* work : ThingWork::For(thing)) {
                if (work->whyRefused(thing) || !seen.insert(work->panel).second) continue;
                SCOPED_TRACE(std::string(work->panel) + " with " + thing.Name());
                OpenBag();
                InventorySystemScreen::Select(thing);
                Loop::Run(10);
                work->Begin(thing);
                if (work->needsWarning && work->needsWarning(thing)) Press("YesButton");
                Loop::Run(30);
                EXPECT_TRUE(Screens().IsVisible(work->panel));
                EXPECT_FALSE(Screens().IsVisible("ItemDetailWindowPanel")) << "it would hide the work";
                if (!needNone.contains(work->panel)) EXPECT_NE(BenchScreen::Mark(thing), BagItemMark::None);
                Screens().AllBack();
                Loop::Run(10);
            }
    EXPECT_GT(seen.size(), 15u);
}

// The item window and the village's hints must offer exactly the kinds of work whose panels accept the thing. This is
// tried with every thing in the catalogue, plain and fully upgraded.
TEST_F(Window, NoWayLeadsToABenchThatRefuses) {
    struct Bench : ThingBench {  // gives access to the panels' own checks
        static bool Takes(const ThingBench& bench, const Thing& thing) {
            return (bench.*&Bench::WhyRefused)(thing).empty();
        }
        static bool Lists(const ThingBench& bench, const Thing& thing) {
            return thing.accessoryData ? Takes(bench, thing) : (bench.*&Bench::CanRecommend)(thing);
        }
    };
    struct {
        const char *panel, *entry;
        bool ofAccessories = false;
    } benches[] = {
        {"BlacksmithUpgradeEquipmentPanel", "Growth1"},   {"BlacksmithAdvancePanel", "Growth2"},
        {"BlacksmithFusionSystemPanel", "Growth3"},       {"BlacksmithReforgePanel", "Growth4"},
        {"BlacksmithTranscendencePanel", "Growth5"},      {"BlacksmithAscensionPanel", "Growth6"},
        {"BlacksmithAccessoryUpgrade", "Growth10", true}, {"BlacksmithAccessoryEvolution", "Growth11", true}};
    Own([&](auto&, sandbox::Belongings& own) {
        constexpr int firstTier = 75;
        constexpr int stars = 7;
        constexpr int reforged = 700;
        constexpr int mostUpgrades = 20;
        own.pieces.clear();
        own.accessories.clear();
        for (auto& kind : sandbox::Catalogue::Pieces())
            for (int grade : kind.level < firstTier ? std::vector{1, 5, 6} : std::vector{stars})
                for (int upgrade : {0, sandbox::Belongings::MaxUpgrades(NewPiece(kind.id, grade))})
                    for (int experience : {0, reforged}) {
                        own.pieces.push_back(NewPiece(kind.id, grade, upgrade));
                        own.pieces.back().experience = kind.level < firstTier ? 0 : experience;
                    }
        for (auto& kind : sandbox::Catalogue::Accessories())
            for (int upgrade : {0, mostUpgrades}) {
                own.accessories.push_back(sandbox::Belongings::New<sandbox::OwnedAccessory>(servers.store, kind.id));
                own.accessories.back().upgrade = upgrade;
            }
    });
    auto& bags = InventoryDataHandler::Instance();
    auto weapons = std::exchange(bags.weaponInventorySlot, {});
    auto armor = std::exchange(bags.armorInventorySlot, {});
    auto accessories = std::exchange(bags.accessoryItemSlot, {});
    auto growth = Screens().GetActiveScreen("LobbyHUDPanel")->node->Get<LobbyGrowthHints>();
    auto look = [&](const Thing& thing) {  // the thing is all that the player owns
        if (!thing) return;                // a free place
        growth->CheckGrowupIcon();
        auto ways = ThingWork::PanelsForNextWork(thing);
        for (auto& [panel, entry, ofAccessories] : benches) {
            if (ofAccessories != bool(thing.accessoryData)) continue;
            auto bench = Templates::Find(panel)->Get<ThingBench>();
            std::string what = thing.Name() + " at " + panel;
            EXPECT_EQ(ways.Contains(panel), Bench::Takes(*bench, thing)) << what;
            EXPECT_EQ(growth->growupListIcon->Find(entry)->IsActiveIgnoringParents(), Bench::Lists(*bench, thing))
                << what;
        }
    };
    for (auto& one : weapons) {
        bags.weaponInventorySlot = {one};
        look(Thing::Of(one));
    }
    bags.weaponInventorySlot.clear();
    for (auto& one : armor) {
        bags.armorInventorySlot = {one};
        look(Thing::Of(one));
    }
    bags.armorInventorySlot.clear();
    for (auto& one : accessories) {
        bags.accessoryItemSlot = {one};
        look(Thing::Of(one));
    }
    EXPECT_GT(weapons.Count() * armor.Count() * accessories.Count(), 0);
}
