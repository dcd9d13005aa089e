// The panel that lies over the village: potions, badges, hints, and what the guide changes there.
#include "engine/core/Time.h"
#include "engine/template/Templates.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Layout.h"
#include "engine/ui/SceneView.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/records/PartyState.h"
#include "game/core/records/PlayerRewardData.h"
#include "game/core/records/ViewedPlayer.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/hub/LobbyBadges.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/flow/hub/LobbyGrowthHints.h"
#include "game/flow/hub/LobbyHUDVariants.h"
#include "game/flow/hub/companions/Pet_LobbyControlEvent.h"
#include "game/flow/older/SceneSettings.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/net/Ask.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/social/Mails.h"
#include "tests/Playing.h"

using namespace GameInformation;
using namespace Hands;

struct HubScreen : Playing {
    Ref<LobbyHUDScreen> hud;
    void SetUp() override {
        Playing::SetUp();
        Play();
        WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
        hud = UIScreenManager::Instance()->Open<LobbyHUDScreen>("LobbyHUDPanel");
        Loop::Run(10);
    }
    bool Shown(const char* name) { return hud->node->FindInTree(name)->IsActiveIgnoringParents(); }
};

TEST_F(HubScreen, APotionIsDrunkOnceInThreeSeconds) {
    Item& potion = *EquipmentDataHandlerVer2::Instance().potionSlotTwo.itemData;
    int had = potion.itemCount;
    ASSERT_GT(had, 1);
    CurMp = 10;
    Tap("potionSlotTwo");
    float after = CurMp;
    EXPECT_GT(after, 10);
    Tap("potionSlotTwo");
    EXPECT_EQ(CurMp, after);
    EXPECT_EQ(hud->node->FindInTree("potionSlotTwo")->FindInTree("potionAmountLabel")->Get<Text>()->text,
              "x" + std::to_string(had - 1));
    CurMp = 10;
    Loop::Run(200);
    Tap("potionSlotTwo");
    EXPECT_EQ(potion.itemCount, had - 2);
    WaitFor("the server to hear of both", [&] {
        auto potions = sandbox::Belongings::Of(servers.store, Character()).potions;
        return std::ranges::any_of(potions,
                                   [&](auto& one) { return one.kind == potion.itemID && one.count == had - 2; });
    });
}

TEST_F(HubScreen, BadgesBlinkUntilTheirButtonIsPressed) {
    servers.game.injectedFaults.push_back({.path = "Check_UserMail",
                                           .body = R"({"Check_Mail": {"Check": 1, "dailyCheck": 0, "pointCheck": {}}})",
                                           .times = 9});
    Wait(LobbyBadges::CheckMailAlarm());
    EXPECT_TRUE(ExistMail);
    servers.game.injectedFaults.clear();
    Refuse("Check_UserMail", "Check_Mail", -2);
    Wait(LobbyBadges::CheckMailAlarm());
    EXPECT_TRUE(ExistMail) << "a refusal tells nothing";
    auto blinks = [&](const char* badge) {
        bool seen = Shown(badge);
        Loop::Run(61);
        return seen != Shown(badge);
    };
    EXPECT_FALSE(Shown("inventoryAlarm"));

    // Puts a sword into the bag that is better than the one that is worn.
    auto& sword = *InventoryDataHandler::Instance().weaponInventorySlot[1];
    sword.slotState = WeaponItem::SlotState::FULL;
    sword.attackMaxValue = EquipmentDataHandlerVer2::Instance().weaponSlot.weaponItemData->attackMaxValue + 1;
    LobbyBadges::CheckAlarm();
    Loop::Run(61);
    EXPECT_TRUE(blinks("inventoryAlarm"));
    Tap("Bag");
    Tap("backButton");
    Loop::Run(61);
    EXPECT_FALSE(Shown("inventoryAlarm") || blinks("inventoryAlarm"));
}

TEST_F(HubScreen, BadgesShowWhatAnyAnswerTellsAndNothingByARefusal) {
    CompanionCount = 3;
    for (bool* badge : {&SkillAlarmCheck, &InventoryAlarmCheck, &CharacterReinforceAlarmCheck, &CompanionAlarmCheck,
                        &companionGrowupAlarmCheck, &EventAlarmCheck})
        *badge = false;
    Refuse("LobbyCheck", "LobbyCheck", -2);
    Wait(LobbyBadges::LobbyCheck());
    EXPECT_EQ(CompanionCount, 3);
    EXPECT_FALSE(CompanionAlarmCheck);
    for (bool ofAccount : {false, true})
        for (auto& letter : sandbox::Mails::In(servers.store, Character(), ofAccount))
            sandbox::Mails::Remove(servers.store, Character(), letter);
    ExistMail = ExistGiftForLevel = leftAdWatchingCount = 0;
    Loop::Run(121);  // until nothing blinks any more
    SkillAlarmCheck = true;
    AnswerPartReaders::Read(JSONNode::Parse(R"({"pointCheck":{"level":1}})"));
    EXPECT_TRUE(ExistGiftForLevel);
    EXPECT_TRUE(Shown("skillAlarm"));
}

// Panels that show the purse (gold and diamonds) leave a strip at the top free. The village's panel must be hidden
// there, otherwise the upper halves of its portrait and bars would be seen.
TEST_F(Playing, NothingOfTheVillageLooksOutBehindAPanelWithThePurse) {
    PlayAs("rich");
    auto village = Node::FindActive("LobbyHUDPanel")->Get<CanvasGroup>();
    auto screens = UIScreenManager::Instance();
    PartyManager::Instance().EmitCreate("Hares", 0, 0, "", 3);  // two of the panels are about the own party
    WaitToSee("PartyInfoPanel");
    screens->AllBack();
    int seen = 0;
    for (auto& name : Templates::Names("panel")) {
        auto panel = Templates::Find(name)->Get<ActiveScreen>();
        if (!panel || !panel->showsPurse) continue;
        ASSERT_TRUE(PanelEntrances::Press(name)) << name;
        WaitFor(name, [&] { return screens->IsVisible(name) && !screens->HasLoadingWindow(); });
        Loop::Run(2);
        EXPECT_EQ(village->alpha, 0) << name;
        EXPECT_TRUE(Node::FindActive("playerCurrencyContainer")) << name;
        while (screens->GetActiveScreenList().Count() > 1) {
            Input::Press("Escape", 2);
            Loop::Run(30);
        }
        EXPECT_EQ(village->alpha, 1) << name;
        seen++;
    }
    EXPECT_GT(seen, 20);
}

TEST_F(HubScreen, ButtonsFoldAwayAndComeBack) {
    Tap("showHUDToggle");
    EXPECT_TRUE(hud->hudContainer->IsActiveIgnoringParents());
    Input::TapAt({80, 360});  // taps the village beside the menu
    Loop::Run(2);
    EXPECT_FALSE(hud->hudContainer->IsActiveIgnoringParents() || hud->showHUDToggle->isOn);
    Tap("buttonCloseBtn");
    EXPECT_FALSE(hud->BasicButtons->IsActiveIgnoringParents());
    Tap("buttonOpenBtn");
    EXPECT_TRUE(hud->BasicButtons->IsActiveIgnoringParents());
    for (bool folded : {true, false}) {
        Tap("chatToggleButton");
        EXPECT_EQ(!Node::FindActive("ChatHUDPanel/line"), folded);
    }
}

TEST_F(HubScreen, OfEmotesMenuAndWaysToGrowOneIsOpenAndTheBackKeyFoldsIt) {
    constexpr const char *emotes = "movementHUDToggle", *menu = "showHUDToggle", *growth = "growupButton";
    hud->node->Get<LobbyGrowthHints>()->growupButton->SetActive(true);
    auto isOpen = [this](std::string_view list) {
        return list == emotes ? bool(Node::FindActive("movementContainer"))
               : list == menu ? hud->hudContainer->IsActiveIgnoringParents()
                              : hud->node->Get<LobbyGrowthHints>()->growupOpen;
    };
    constexpr const char* dark = "";  // around the open menu or list; a tap there only closes it
    for (const char* button : {emotes, growth, menu, dark, growth, dark, emotes, menu, dark, emotes}) {
        if (button == dark)
            Input::TapAt({60, 220});
        else
            Tap(button);
        Loop::Run(20);
        for (const char* list : {emotes, menu, growth}) EXPECT_EQ(isOpen(list), list == button) << list << button;
    }
    for (const char* button : {emotes, menu, growth}) {
        if (!isOpen(button)) {
            Tap(button);
            Loop::Run(20);
        }
        Input::Press("Escape");
        Loop::Run(20);
        EXPECT_FALSE(isOpen(button) || Node::FindActive("NoButton")) << button;
    }
}

TEST_F(HubScreen, WhoIsTooWeakForTheTowerIsAskedFirst) {
    // The player is also asked if he is in a party, because the other members do not come along. Nobody asks him to
    // leave the party.
    PartyManager::Instance().EmitCreate("Foxes", 0, 0, "", 5);
    WaitFor("the party", [] { return PartyLink::partyState == PartyState::MASTER; });
    UIScreenManager::Instance()->AllBack();
    Tap("showHUDToggle");
    Tap("Tower");
    Tap("NoButton");
    Loop::Run(20);
    EXPECT_EQ(Scenes::Active(), "Lobby");
    PlayerLevel = 48;
    Tap("Tower");
    WaitForScene("BattleTower");
}

TEST_F(HubScreen, AllOffersTogetherCoverNoButtonOfTheMenu) {
    Tap("showHUDToggle");
    auto offers = hud->node->FindInTree("Offers");
    for (Node* offer : offers->Children()) offer->SetActive(true);
    offers->Get<Row>()->Rebuild();
    Tap("Feats");
    EXPECT_TRUE(UIScreenManager::Instance()->IsVisible("CaptainPanel"));
}

TEST_F(HubScreen, ManyBuffsStayBesideTheMenu) {
    constexpr int many = 12, own = 9000;
    for (int i = 0; i < many; i++)
        BuffManager::Instance().AddBuff(Buff{.BuffId = own + i, .BuffDataId = own + i}, false);
    Loop::Run(2);
    Node& icons = *hud->node->FindInTree("Buffs")->FindInTree("Icons");
    ASSERT_GE(icons.ChildCount(), many);
    float menu =
        SceneView::MiddleOnScreen(*hud->node->FindInTree("Feats")).x - hud->node->FindInTree("Feats")->Size().x / 2;
    EXPECT_LT(SceneView::MiddleOnScreen(*icons.Child(icons.ChildCount() - 1)).x, menu);
}

TEST_F(HubScreen, AnAdvertWaitsForItsTime) {
    EXPECT_FALSE(Shown("advertiseButton"));
    servers.game.injectedFaults = {
        {.path = "Check_UserMail",
         .body = R"({"Check_Mail": {"Check": 0, "adViewCount": 2, "adMaxView": 5, "adInterval": 62}})",
         .times = 9}};
    Wait(LobbyBadges::CheckMailAlarm());
    auto badges = hud->node->Get<LobbyBadges>();
    WaitFor("the time that is left", [&] { return badges->advertiseLeftSecText->text == "1:01"; });
    EXPECT_TRUE(Shown("advertiseButton") && !badges->advertiseButton->interactable);
    leftAdWatchingSec = 0;
    WaitFor("the next one", [&] { return badges->advertiseButton->interactable; });
}

TEST_F(HubScreen, WhatWasChargedIsAskedWithItsBenefits) {
    rewardData.level = 0;
    int level = 0;
    Wait(hud->ShowChargeCheck([&](int, int, int, int told) { level = told; }));
    EXPECT_EQ(level, PlayerLevel);
    EXPECT_FALSE(rewardData.rewardListCheck.empty());
}

TEST_F(HubScreen, OlderScriptsAreUnderstood) {
    servers.game.injectedFaults = {{.path = "/LoadPlayerCharacterStatus", .body = "0,0,1,Larks,2"}};
    Wait(hud->GuildCheck());
    EXPECT_EQ(GuildNames, "Larks");
    EXPECT_EQ(GuildPoition, 2);
    Tap("OkayButton");
    IsEventImageShow = true;
    servers.game.injectedFaults = {{.path = "EventMessage/CloseMessage", .body = "0"}};
    LobbyGenerator::instance->CallCloseMessage();
    WaitFor("the picture to be forgotten", [] { return !IsEventImageShow; });
    auto pet = LobbyGenerator::instance->petLobbyEquipped.at(0)->Get<Pet_LobbyControlEvent>();
    pet->movementSpeed = 0;
    Wait(LobbyGenerator::Equipped_Items());
    EXPECT_GT(pet->movementSpeed, 0);
}

TEST_F(HubScreen, CompanionsHaveAWayBackOfTheirOwn) {
    using enum LobbyHUDScreen_Normal::EPrevScreen;
    auto& from = LobbyHUDScreen_Normal::g_ePrevScreen;
    auto screens = UIScreenManager::Instance();
    Tap("Companions");
    WaitToSee("CompanionDetailPanel");
    WaitToSee("CompanionInventoryPanel");
    hud->node->Get<LobbyHUDScreen_Normal>()->CreateCompanionBackButton();
    screens->CallScreen("CompanionDetailPanel", "OnEquipOrganizeButtonClick");
    WaitToSee("InventorySystemPanel");
    from = MAIN;
    Tap("Back Button");
    Loop::Run(20);
    EXPECT_FALSE(screens->IsVisible("InventorySystemPanel"));
    EXPECT_TRUE(screens->IsVisible("CompanionDetailPanel") && from == EMPTY);
    Tap("Back Button");
    Loop::Run(20);
    EXPECT_FALSE(screens->IsVisible("CompanionDetailPanel") || screens->IsVisible("CompanionInventoryPanel"));
}

TEST_F(HubScreen, ArrowsNameHowFineTheSceneIsDrawn) {
    Ref<Node> left = Node::Create("Left"), right = Node::Create("Right");
    auto label = Node::Create("Quality")->Add<Text>();
    for (auto& arrow : {left, right}) {
        auto made = arrow->Add<Settings_Arrow>();
        made->leftArrow = left;
        made->rightArrow = right;
        made->qualityLabel = label;
    }
    for (auto& [arrow, name] : {std::pair{left, "High"}, {left, "Normal"}, {right, "High"}, {right, "Low"}}) {
        arrow->Get<Settings_Arrow>()->OnClick();
        EXPECT_EQ(label->text, name);
    }
}

TEST_F(HubScreen, TheGuidesWindowOpensAtItsTopAndKeepsItsPlace) {
    Ref<Node> all = Node::Create("Windows"), window = Node::Create("Guide", all),
              list = Node::Create("Content", window);
    for (int i = 0; i < 6; i++) Node::Create("Other", all);
    list->SetRect({.anchoredPosition = {0, 50}});
    window->Add("GuideWindow");
    Loop::Run(2);
    EXPECT_EQ(window->SiblingIndex(), 5);
    EXPECT_EQ(list->AnchoredPosition(), Vec2());
}

TEST_F(HubScreen, HintsNameWhatCanBeMadeStronger) {
    auto growth = hud->node->Get<LobbyGrowthHints>();
    auto& bags = InventoryDataHandler::Instance();
    EquipmentDataHandlerVer2::Instance().InitializeEquipment();
    bags.Clear();
    for (auto& bag : bags.Bags()) bag.isFresh() = true;  // otherwise the hints would load the bags from the server
    bags.InitializeWeaponTab();
    PetInventoryDataHandler::Instance().petInventorySlotArray.clear();
    WeaponItem& sword = *bags.weaponInventorySlot[0];
    // The sword can be upgraded five times, and its next level needs 100 experience.
    struct Case {
        int level, upgrade, experience;
        ItemGrade grade;
        std::vector<int> hints;  // the numbers of the hints that are shown
    };
    using enum ItemGrade;
    for (auto& [level, upgrade, experience, grade, hints] :
         {Case{10, 2, 0, ONESTAR, {1, 3}}, Case{10, 5, 0, FIVESTAR, {2, 3}}, Case{70, 5, 0, SIXSTAR, {6}},
          Case{72, 2, 100, SIXSTAR, {}}, Case{80, 2, 99, SEVENSTAR, {4}}, Case{80, 2, 100, SEVENSTAR, {5}},
          Case{80, 5, 100, SEVENSTAR, {6}}}) {
        sword.itemName = "Oak Sword";
        sword.slotState = WeaponItem::SlotState::FULL;
        sword.itemLevel = level;
        sword.itemUpgradeLevel = upgrade;
        sword.itemMaxUpgradeLevel = 5;
        sword.currentExp = experience;
        sword.requiredExp = 100;
        sword.itemGrade = grade;
        growth->CheckGrowupIcon();
        std::vector<int> shown;
        for (int i = 0; i < growth->growupListIcon->ChildCount(); i++)
            if (growth->growupListIcon->Child(i)->IsActiveIgnoringParents()) shown.push_back(i + 1);
        EXPECT_EQ(shown, hints) << "level " << level << ", upgrade " << upgrade;
    }
    sword.itemLevel = 115;      // the highest level: there is no better sword
    UIScreenManager::Redraw();  // as after each answer that changes the bag
    Loop::Run(2);
    EXPECT_FALSE(Shown("growupButton"));
    sword.itemLevel = 80;
    UIScreenManager::Redraw();
    Loop::Run(2);
    Tap("growupButton");
    WaitFor("the open list", [&] { return growth->growupOpen; });
    Tap("Growth6");
    WaitToSee("BlacksmithAscensionPanel");
    EXPECT_FALSE(Shown("Growth6"));
    UIScreenManager::Instance()->ForceHide("BlacksmithAscensionPanel");
    Loop::Run(20);
    EXPECT_FALSE(Shown("growupButton") || Shown("GrowupShade"));  // nothing else can be made stronger
}

TEST_F(HubScreen, TheGuideKeepsAPlayerFromTheSettingsUntilItEnds) {
    Tutorial_ID = 1;
    hud->ChooseHUDVariant();
    CurMp = 10;
    MpRegen = 5;
    Loop::Run(60 * 3 + 5);
    EXPECT_EQ(CurMp, 15);
    Tap("settingsButton");
    EXPECT_TRUE(Message().starts_with("Skip the tutorial?"));
    Tap("NoButton");
    Loop::Run(20);
    Tutorial_ID = completedTutorialId;
    hud->ChooseHUDVariant();
    Tap("settingsButton");
    WaitToSee("SettingsPanel");
}

TEST_F(HubScreen, AnotherPlayersCompanionsDoNotStayAsTheOwn) {
    auto& list = PetInventoryDataHandler::Instance();
    auto& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
    ASSERT_TRUE(list.isFirstLoadPetInventory);
    auto own = team[0].petItemData;
    ViewedPlayer::Begin({std::to_string(UserIDRandNumber), std::to_string(CharacterPlayer), "Marigold"});
    Wait(list.LoadCompanionInventoryData(ViewedPlayer::who));
    EXPECT_EQ(&*team[0].petItemData, &*own);
    auto screens = UIScreenManager::Instance();
    screens->Show("EquipmentPanel");
    screens->Show("CompanionDetailPanel");
    hud->CloseRun();
    EXPECT_TRUE(ViewedPlayer::who && screens->IsVisible("EquipmentPanel"));
    EXPECT_FALSE(screens->IsVisible("CompanionDetailPanel"));
    hud->CloseRun();
    EXPECT_FALSE(ViewedPlayer::who || screens->IsVisible("EquipmentPanel"));
    EXPECT_TRUE(list.isFirstLoadPetInventory);
}

TEST_F(HubScreen, AFingerMayMoveAFifthOfAnInchOnAnyScreen) {
    float usual = Input::dragThreshold;
    setenv("GAME_DPI", "320", 1);
    Ref<Node> touches = Node::Create("Touches");
    touches->Add("TouchDPI");
    Loop::Run(2);
    unsetenv("GAME_DPI");
    EXPECT_EQ(Input::dragThreshold, 64);
    touches->Destroy();
    Loop::Run(2);
    EXPECT_EQ(Input::dragThreshold, usual);
}

TEST_F(HubScreen, ThePurseLiesOverWhatHasPricesAndLeavesTheRestItsWayBack) {
    auto& purse = hud->playerCurrencyContainer;
    auto isAbove = [&](const char* panel) { return purse->SiblingIndex() > Node::FindActive(panel)->SiblingIndex(); };
    hud->Press("DailyDungeonStartPanel");
    WaitToSee("DailyDungeonStartPanel/Start");
    EXPECT_FALSE(isAbove("DailyDungeonStartPanel"));
    hud->OnGemPlusButtonClick();  // as when diamonds run short in the dungeon's panel
    WaitToSee("ItemMallPanel/Row0");
    EXPECT_TRUE(isAbove("ItemMallPanel"));
    Tap("ItemMallPanel/CloseButton");
    Tap("DailyDungeonStartPanel/CloseButton");
    Loop::Run(2);
    EXPECT_FALSE(Node::FindActive("DailyDungeonStartPanel") || Node::FindActive("ItemMallPanel"));
    EXPECT_TRUE(isAbove("LobbyHUDPanel"));
    hud->PlayerCurrencyContainerMoveSet(-200, -300);
    hud->PlayerCurrencyContainerMoveSet(0, 0);
    EXPECT_EQ(purse->AnchoredPosition(), (Vec2{-92, -6}));
}

TEST_F(HubScreen, ThePartyDecidesWhichDungeonsAreOpen) {
    using State = PartyState;
    struct Case {
        State state;
        int dungeonType;
        const char *button, *message;
    };
    WaitForPartyState();
    for (auto& [state, type, button, message] :
         {Case{State::MEMBER, 0, "Dungeons", "You can't proceed with the party status."},
          Case{State::MEMBER, 0, "Adventure", "Only the party leader can choose."},
          Case{State::MASTER, PartyLink::cooperative, "Adventure", "impossible cooperative dungeon type party."}}) {
        PartyLink::partyState = state;
        PartyLink::partyDungeonType = type;
        Tap(button);
        EXPECT_EQ(Message(), Localization::Localize(message));
        Tap("OkayButton");
        WaitFor("the village", [] { return !Node::FindActive("DynamicErrorPanel"); });
    }
    PartyLink::partyState = State::NONE;
    PartyLink::partyDungeonType = 0;
}
