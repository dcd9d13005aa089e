// What the blacksmith can do, tested from his menu to the data that the local server stores.
#include "game/items/areas/BlackSmith.h"

#include "engine/data/Format.h"
#include "engine/template/Templates.h"
#include "engine/ui/Input.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Display.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/items/Things_test.h"
#include "game/items/blacksmith/BlacksmithAdvanceScreen.h"
#include "game/items/blacksmith/BlacksmithScreen.h"
#include "game/items/results/Result.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/DynamicErrorScreen.h"
#include "tests/ScopedChanges.h"

using namespace Hands;
using sandbox::Deal;
using sandbox::Fault;

struct Smith : WithThings {
    int sword = 0, others[3] = {};

    void Bring(int kind, int grade, int upgrade) {  // gives the player a sword and three like it
        Own([&](sandbox::Character& character, sandbox::Belongings& own) {
            character.gold = 100'000'000;
            character.gems = 5000;
            own.pieces = {NewPiece(kind, grade, upgrade)};
            sword = own.pieces[0].id;
            for (int& other : others) {
                own.pieces.push_back(NewPiece(kind, grade, upgrade));
                other = own.pieces.back().id;
            }
            own.materials.clear();
            for (int material : {310, 741, 787})
                own.materials.push_back(sandbox::Belongings::New<sandbox::Owned>(servers.store, material, 0, 5));
        });
    }
    void GoTo(const char* panel) {
        Screens().Show(panel);
        Loop::Run(30);
        if (Screens().IsVisible("NominationPanel")) Screens().ForceHide("NominationPanel");
        TapThing(sword);
    }
    void WaitForOutcome(const char* outcome) {
        WaitToSee(InPanel(std::string("UpgradeSucessPanel/outcome/Sign/") + outcome));
        WaitToSee(InPanel("UpgradeSucessPanel/Next/Ways/close"));
    }
};

TEST_F(Smith, EveryEntryOfBothMenusLeadsOn) {
    int entries = 0;
    for (std::string smith : {"BlacksmithPanel", "KarensmithPaenl"}) {
        for (int menu = 0, entry = 0; menu >= 0; entry++) {
            Screens().AllBack();
            Screens().Show("InventorySystemPanel");
            Screens().Show(smith);
            WaitForAnswers();
            auto hub = Screens().Open<SmithMenu>(smith);
            if (menu >= hub->menus.Count()) break;
            std::string shown = hub->menus[menu]->name;
            hub->ShowMenu(shown);
            auto& buttons = hub->menus[menu]->Children();
            if (entry >= int(buttons.size())) {
                menu++;
                entry = -1;
                continue;
            }
            SCOPED_TRACE(smith + "/" + shown + ", entry " + std::to_string(entry));
            Input::Tap(buttons[entry]);
            Loop::Run(30);
            EXPECT_TRUE(Screens().GetActiveScreenList()[0]->ScreenName() != smith ||
                        !hub->menus[menu]->IsActiveIgnoringParents());
            EXPECT_FALSE(Node::FindActive("DynamicErrorPanel"));
            entries++;
        }
        Screens().AllBack();
        Screens().Show("InventorySystemPanel");
        Screens().Show(smith);
        Screens().Open<SmithMenu>(smith)->OnBack();
        EXPECT_FALSE(Screens().IsVisible("InventorySystemPanel")) << "alone it has no way back";
    }
    EXPECT_GT(entries, 25);
}

TEST_F(Smith, TheBackKeyLeadsFromMenuToMenu) {
    Tap("showHUDToggle");
    Tap("Smithy");
    Tap("Weapons and armor");
    Tap("Tier equipment");
    for (const char* menu : {"MenuWeapon", "MenuMain"}) {
        Input::Press("Escape");
        Loop::Run(20);
        EXPECT_TRUE(Node::FindActive(menu)) << menu;
    }
    Input::Press("Escape");
    Loop::Run(20);
    EXPECT_FALSE(Screens().IsVisible("BlacksmithPanel") || Screens().IsVisible("InventorySystemPanel"));
}

TEST_F(Smith, APieceGetsStrongerAndOnlyPaysForWhatWasTried) {
    Bring(11, 2, 0);
    GoTo("BlacksmithUpgradeEquipmentPanel");
    EXPECT_FALSE(BenchScreen::IsUnusableForOpenPanels(Thing::Find(1, sword)) ||
                 BenchScreen::IsUnusableForOpenPanels(Thing::Find(1, others[0])));
    Press("BlacksmithUpgradeEquipmentPanel/Window/autoButton");
    double strength = Piece(sword)->strength;
    std::int64_t gold = Character().gold;

    Refuse("new_Process_UpgradingEquipment", "upgradEquipment");
    Press("BlacksmithUpgradeEquipmentPanel/Window/startButton");
    Message();
    Tap("OkayButton");
    EXPECT_EQ(Piece(sword)->upgrade, 0);
    EXPECT_EQ(GameInformation::PlayerGold(), gold);
    EXPECT_TRUE(Thing::Find(1, others[0]));

    servers.game.injectedFaults = {
        {"new_Process_UpgradingEquipment", Fault::None, 200, R"({"upgradEquipment":{"retCode":1,
        "disp_chance":[0.5],"disp_isOk":[1],"SuccOrFail":[1],"disp_curGold":[777],
        "disp_base_atkmin":[16],"disp_base_atkmax":[22]}})"}};
    Press("BlacksmithUpgradeEquipmentPanel/Window/startButton");
    WaitToSee("UpgradeSucessPanel");
    EXPECT_EQ(GameInformation::PlayerGold(), 777) << "what was left after the last try";
    GameInformation::SetPlayerGold(gold);  // gold from elsewhere arrives meanwhile
    WaitForOutcome("failed");
    Press("UpgradeSucessPanel/Next/Ways/close");
    EXPECT_EQ(GameInformation::PlayerGold(), gold) << "watching the tries costs nothing";

    Deal::forcedLuck = 1;
    servers.game.injectedFaults = {
        {"new_Process_UpgradingEquipment", Fault::CutShort}};  // the server has done it, but its answer is lost
    std::string price = Screens().Open<SmithBench>("BlacksmithUpgradeEquipmentPanel")->goldValue->text;
    Press("BlacksmithUpgradeEquipmentPanel/Window/startButton");
    WaitForOutcome("succeeded");
    EXPECT_EQ(Piece(sword)->upgrade, 2) << "full: the third one was not needed";
    EXPECT_GT(Piece(sword)->strength, strength * 1.4);
    EXPECT_EQ(Owned().pieces.size(), 2u);
    EXPECT_EQ(GameInformation::PlayerGold(), Character().gold);
    EXPECT_EQ(price, Format("{0:n0}", gold - Character().gold)) << "both tries were counted";
    EXPECT_EQ(Thing::Find(1, sword).Piece()->itemUpgradeLevel, 2);
    EXPECT_TRUE(BenchScreen::IsUnusableForOpenPanels(Thing::Find(1, sword))) << "the bag dims it";
    EXPECT_TRUE(GameInformation::ExistCompletedQuest) << "one of the day's missions";
}

TEST_F(Smith, WhatOneWouldRatherWearIsNotChosenByItself) {
    constexpr int hazel = 11;
    constexpr int iron = 41;
    constexpr int lantern = 51;
    constexpr int shirt = 1;
    constexpr int trousers = 2;
    int better = 0;
    int plain = 0;
    int onlyShirt = 0;
    int onlyTrousers = 0;
    auto chooses = [&](int kind, int id) {
        Press("BlacksmithUpgradeEquipmentPanel/Window/autoButton");
        Loop::Run(3);
        return BenchScreen::Mark(Thing::Find(kind, id)) == BagItemMark::Selected;
    };
    auto tellsWhy = [](const char* why = "You have better gear in your bag. Put it on first.") {
        WaitToSee("DynamicErrorPanel");
        EXPECT_EQ(Screens().Open<DynamicErrorScreen>("DynamicErrorPanel")->messageLabel->text,
                  Localization::Localize(why));
        Tap("OkayButton");
    };
    Own([&](auto&, sandbox::Belongings& own) {
        own.pieces = {NewPiece(iron, 3), NewPiece(lantern, 3), NewPiece(hazel, 1), NewPiece(iron + shirt, 3),
                      NewPiece(iron + trousers, 3)};
        own.pieces[0].place = 1;
        sword = own.pieces[0].id;
        better = own.pieces[1].id;
        plain = own.pieces[2].id;
        onlyShirt = own.pieces[3].id;
        onlyTrousers = own.pieces[4].id;
    });
    GoTo("BlacksmithUpgradeEquipmentPanel");
    EXPECT_TRUE(chooses(ItemSlot::Weapon, plain));
    EXPECT_FALSE(chooses(ItemSlot::Weapon, better));
    tellsWhy();
    {
        ScopedValue level(GameInformation::PlayerLevel, 15);  // too low for a Lantern Sword
        EXPECT_FALSE(chooses(ItemSlot::Weapon, better));
        tellsWhy("No items meet the criteria.");
    }
    TapThing(better);
    EXPECT_EQ(BenchScreen::Mark(Thing::Find(ItemSlot::Weapon, better)), BagItemMark::Selected) << "by hand it can go";

    BenchScreen::OpenWith("BlacksmithUpgradeEquipmentPanel", Thing::Find(ItemSlot::Armor, onlyTrousers));
    EXPECT_FALSE(chooses(ItemSlot::Armor, onlyShirt));
    tellsWhy();
    BenchScreen::OpenWith("BlacksmithUpgradeEquipmentPanel", Thing::Find(ItemSlot::Weapon, better));
    EXPECT_TRUE(chooses(ItemSlot::Weapon, plain)) << "better than nothing, but not than the piece itself";
}

TEST_F(Smith, AMissionLeadsToTheBenchItself) {
    constexpr int upgrade = 3, strengthen = 4;
    auto goFor = [](int mission) {
        Tap("questButton");
        WaitToSee("QuestScreenPanel");
        Screens().CallScreen("QuestScreenPanel", "OnGoButtonClick", {mission});
    };
    goFor(strengthen);
    WaitToSee("CompanionDetailPanel/Window/buttons/strengthenButton");
    Screens().AllBack();
    goFor(upgrade);
    WaitToSee("BlacksmithUpgradeEquipmentPanel");
    Loop::Run(20);
    EXPECT_FALSE(Node::FindActive("DynamicErrorPanel"));
    for (const char* menu : {"MenuWeapon", "MenuMain"}) {
        Input::Press("Escape");
        Loop::Run(20);
        EXPECT_TRUE(Node::FindActive(menu)) << menu;
    }
}

TEST_F(Smith, WhoCannotPayThePriceThatIsShownLosesNothing) {
    Bring(11, 3, 0);
    GoTo("BlacksmithUpgradeEquipmentPanel");
    Press("BlacksmithUpgradeEquipmentPanel/Window/autoButton");
    std::int64_t price = 0;
    for (char digit : Screens().Open<SmithBench>("BlacksmithUpgradeEquipmentPanel")->goldValue->text)
        if (std::isdigit(digit)) price = 10 * price + digit - '0';
    Own([&](sandbox::Character& character, auto&) { character.gold = price - 1; });  // enough for two of three tries
    GameInformation::SetPlayerGold(price - 1);
    Loop::Run(3);
    Press("BlacksmithUpgradeEquipmentPanel/Window/startButton");
    WaitToSee("DynamicYesPopUpPanel");
    EXPECT_EQ(Character().gold, price - 1);
    EXPECT_EQ(Owned().pieces.size(), 4u);
}

TEST_F(Smith, AStarMoreTakesACopyAndMayTakeLuck) {
    constexpr int shield = 310, normalStone = 741;
    Bring(11, 3, 3);
    GoTo("BlacksmithAdvancePanel");
    auto screen = Screens().Open<BlacksmithAdvanceScreen>("BlacksmithAdvancePanel");
    EXPECT_EQ(screen->successPercentText->text, "100%");
    screen->OnClickMaterialChangeButton();
    Loop::Run(3);
    EXPECT_EQ(screen->successPercentText->text, "60%");
    TapThing(others[0]);

    Deal::forcedLuck = -1;
    screen->OnClickShield();
    Loop::Run(3);
    Press("BlacksmithAdvancePanel/Window/startButton");
    WaitForOutcome("failed");
    EXPECT_TRUE(Piece(others[0])) << "the shield went instead";
    EXPECT_EQ(InventoryDataHandler::Instance().OwnedMaterialCount(shield), 4);
    EXPECT_EQ(InventoryDataHandler::Instance().OwnedMaterialCount(normalStone), 4);
    Press("UpgradeSucessPanel/Next/Ways/close");

    EXPECT_TRUE(screen->shieldCheck->IsActiveIgnoringParents()) << "the next try does not risk it unasked";
    screen->OnClickShield();  // takes the shield off
    Loop::Run(3);
    Press("BlacksmithAdvancePanel/Window/startButton");
    WaitForOutcome("failed");
    EXPECT_FALSE(Piece(others[0]));
    EXPECT_EQ(Piece(sword)->grade, 3);
    Press("UpgradeSucessPanel/Next/Ways/close");

    Deal::forcedLuck = 1;
    double strength = Piece(sword)->strength;
    TapThing(others[1]);
    screen->OnClickShield();
    Loop::Run(3);
    Press("BlacksmithAdvancePanel/Window/startButton");
    WaitForOutcome("succeeded");
    EXPECT_EQ(Piece(sword)->grade, 4);
    EXPECT_EQ(InventoryDataHandler::Instance().OwnedMaterialCount(shield), 4) << "the special stone needs none";
    EXPECT_NEAR(Piece(sword)->strength, strength * 1.5, 1e-6);
    EXPECT_EQ(GameInformation::PlayerGold(), Character().gold);
}

TEST_F(Smith, WhereStonesAreMadeTheBagShowsWhatMayGo) {
    Bring(11, 3, 3);
    int spare = 0;
    Own([&](auto&, sandbox::Belongings& own) {
        own.pieces.push_back(NewPiece(11, 3));
        spare = own.pieces.back().id;
        own.materials.clear();
    });
    GoTo("BlacksmithAdvancePanel");
    EXPECT_TRUE(BenchScreen::IsUnusableForOpenPanels(Thing::Find(1, spare))) << "it is no copy";
    auto screen = Screens().Open<BlacksmithAdvanceScreen>("BlacksmithAdvancePanel");
    screen->OnClickMaterialChangeButton();
    screen->OnClickEquipmetFragmentSlot();
    WaitToSee("ItemExtractionPanel");
    EXPECT_FALSE(BenchScreen::IsUnusableForOpenPanels(Thing::Find(1, spare)));
}

TEST_F(Smith, OnceTheLastShieldIsGoneTheSureStoneLiesThere) {
    Bring(11, 3, 3);
    Own([](auto&, sandbox::Belongings& own) { own.materials[0].count = 1; });  // one shield is left
    GoTo("BlacksmithAdvancePanel");
    auto screen = Screens().Open<BlacksmithAdvanceScreen>("BlacksmithAdvancePanel");
    screen->OnClickMaterialChangeButton();
    screen->OnClickShield();
    TapThing(others[0]);
    Deal::forcedLuck = -1;
    Press("BlacksmithAdvancePanel/Window/startButton");
    WaitForOutcome("failed");
    Press("UpgradeSucessPanel/Next/Ways/close");
    EXPECT_EQ(screen->successPercentText->text, "100%") << "the next try would cost the copy";
}

TEST_F(Smith, TheSixthStarLeadsToTheTiers) {
    constexpr int highlandSword = 161, eternalStone = 789;
    Bring(highlandSword, 5, 5);
    Own([&](auto&, sandbox::Belongings& own) {
        own.materials.push_back(sandbox::Belongings::New<sandbox::Owned>(servers.store, eternalStone, 0, 1));
    });
    GoTo("BlacksmithAdvancePanel");
    Press("BlacksmithAdvancePanel/Window/startButton");
    WaitToSee("DynamicErrorPanel");
    EXPECT_EQ(Screens().Open<DynamicErrorScreen>("DynamicErrorPanel")->messageLabel->text,
              "You're still missing something for this.");
    Tap("OkayButton");
    TapThing(others[0]);
    Press("BlacksmithAdvancePanel/Window/startButton");
    WaitForOutcome("succeeded");
    Press("UpgradeSucessPanel/Next/Ways/BlacksmithAscensionPanel");
    Loop::Run(30);
    EXPECT_TRUE(Screens().IsVisible("BlacksmithAscensionPanel"));
    EXPECT_FALSE(Node::FindActive("DynamicErrorPanel")) << "it takes the piece";
}

TEST_F(Smith, DiamondsBringItToItsMaximumAndMakeCopies) {
    Bring(11, 3, 1);
    GameInformation::IsItemUpgradeDone = false;
    GoTo("BlacksmithUpgradeEquipmentPanel");
    int gems = Character().gems;
    Press("oneTouchButton");
    Press("OneTouchMaxUIPanel/Window/confirm");
    WaitForOutcome("succeeded");
    EXPECT_EQ(Piece(sword)->upgrade, 3);
    EXPECT_EQ(Character().gems, gems - 30);
    EXPECT_TRUE(GameInformation::ExistCompletedQuest) << "an upgrade like any other";
    Loop::Run(2);
    EXPECT_FALSE(Screens().Open<SmithBench>("BlacksmithUpgradeEquipmentPanel")->upgradeSlotItem->thing)
        << "there is nothing left to upgrade";
    EXPECT_TRUE(Screens().Open<ResultScreen>("UpgradeSucessPanel")->tutorialPanel->ActivityObj()) << "the first time";
    Press("UpgradeSucessPanel/Next/Ways/BlacksmithAdvancePanel");  // goes on with the same piece
    WaitToSee("MaterialPlusObj");
    EXPECT_EQ(Screens().Open<BlacksmithAdvanceScreen>("BlacksmithAdvancePanel")->upgradeSlotItem->thing.Id(), sword);
    auto hint = [] { return Screens().Open<SmithBench>("BlacksmithAdvancePanel")->messageLabel->text; };
    EXPECT_EQ(hint(), "Tap + for a copy.") << "the others are not fully upgraded";
    Press("MaterialPlusObj");
    WaitToSee("duplicateButton");
    Press("BlacksmithDuplicateMaterialPanel/Window/CloseButton");
    Refuse("EquipmentReplication", "EquipmentReplication");
    Press("MaterialPlusObj");
    WaitToSee("duplicateButton");  // the price is already known, so there is no request
    servers.game.injectedFaults.clear();
    Press("duplicateButton");
    WaitFor("the copy", [&] { return Owned().pieces.size() == 5; });
    WaitFor("the copy on the bench", [&] {
        return bool(Screens().Open<BlacksmithAdvanceScreen>("BlacksmithAdvancePanel")->materialSlotItem->thing);
    });
    EXPECT_EQ(Character().gems, gems - 30 - 450);
    EXPECT_EQ(hint(), "");
    Press("BlacksmithAdvancePanel/Window/work/materialSlotItem");  // takes the copy off the bench again
    Loop::Run(3);
    EXPECT_EQ(hint(), "Now tap an item to use up.");
}

TEST_F(Smith, NobodyPaysForACopyThatFindsNoPlace) {
    Bring(11, 3, 3);
    auto places = [&](int count) {
        Own([&](auto&, sandbox::Belongings& own) { own.Places(sandbox::WeaponBag) = count; });
        GameInformation::Weapon_UnlockInventory_Count = count;
        InventoryDataHandler::Instance().MarkBagsStale(InventoryDataHandler::everything);
        Wait(InventoryDataHandler::Instance().LoadInventoryData());
    };
    places(3);
    EXPECT_EQ(InventoryDataHandler::Instance().Things(ItemSlot::Weapon).Count(), 4) << "one more than there are places";
    GoTo("BlacksmithAdvancePanel");
    int gems = Character().gems;
    Press("MaterialPlusObj");
    WaitToSee("duplicateButton");
    Press("duplicateButton");
    Message();
    EXPECT_EQ(Character().gems, gems);
    auto& smith = ServerFunction::BlackSmith();
    bool refused = false;
    Wait([](BlackSmith_Instance& smith, int id, bool& refused) -> Task {
        refused = !co_await smith.Duplicate(ItemSlot::Weapon, id);
    }(smith, sword, refused));
    EXPECT_TRUE(refused);
    EXPECT_EQ(Character().gems, gems);
}

TEST_F(Smith, TheBagStaysOnlyBesideSomething) {
    Bring(11, 3, 1);
    GoTo("BlacksmithUpgradeEquipmentPanel");
    Press("BlacksmithUpgradeEquipmentPanel/Window/CloseButton");
    EXPECT_FALSE(Screens().IsVisible("InventorySystemPanel"));

    Screens().Show("BlacksmithPanel");
    GoTo("BlacksmithUpgradeEquipmentPanel");
    Press("oneTouchButton");
    Press("OneTouchMaxUIPanel/Window/confirm");
    WaitForOutcome("succeeded");
    Press("UpgradeSucessPanel/Next/Ways/BlacksmithFusionSystemPanel");
    WaitToSee(InPanel("BlacksmithFusionSystemPanel/Window/CloseButton"));
    Press("BlacksmithFusionSystemPanel/Window/CloseButton");
    EXPECT_TRUE(Screens().IsVisible("InventorySystemPanel")) << "beside the smith's menu";
}
