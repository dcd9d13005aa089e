// The panels of a scene and the popups that all features share.
#include <gtest/gtest.h>

#include <filesystem>

#include "engine/core/Loop.h"
#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "engine/data/Json.h"
#include "engine/template/Templates.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "game/Start.h"
#include "game/core/records/ChannelInfo.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Display.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/older/BackScreen.h"
#include "game/items/rewards/DynamicGetMulitItemViewScreen.h"
#include "game/multiplayer/older/AdventurePrompt.h"
#include "game/social/channels/HubChannels.h"
#include "game/ui/CustomPopups.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicItemCountActionScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/DynamicYesPopUpScreen.h"
#include "game/ui/TopNotification.h"
#include "game/ui/older/UIScreenManager_StartScreen.h"

namespace {
struct PlainScreen : ActiveScreen {  // stands for any feature's panel
    static inline List<std::string> told;
    void OnMessageClosed() override { told.Add(node->name + ".OnMessageClosed"); }
    void init(std::string front, std::string, std::string) { told.Add(front); }
    void SetFullBag(int number) { told.Add("bag " + std::to_string(number)); }
    void OnClickPickStoneOption(int kind) { told.Add("stone " + std::to_string(kind)); }
};
FIELDS(PlainScreen, ActiveScreen)
CALLS(PlainScreen, init, SetFullBag, OnClickPickStoneOption)

struct Screens : testing::Test {
    List<std::string> errors;
    LogWatcher before;
    Ref<UIScreenManager> manager;

    void SetUp() override {
        before = SetLogWatcher([this](bool isError, std::string_view line) {
            if (isError) errors.Add(std::string(line));
            return isError;
        });
        GameStart::Prepare();
        Templates::Read(R"(
panel Hub +PlainScreen +CanvasGroup
  .isSiblingsInteractable true
panel Menu +PlainScreen +CanvasGroup
panel Note +PlainScreen +CanvasGroup
  .isModal true
panel Whole +PlainScreen
  .isRootScreen true
panel DropSystemPanel +PlainScreen
  .isModal true
  node Inner off
panel EquipmentPanel +PlainScreen
  .isModal true
panel CraftingPanel +PlainScreen
  .isModal true
panel AdPopUpPanel +PlainScreen
  .isModal true
panel OptionStoneAdPopUpPanel +PlainScreen
  .isModal true
panel Labels +PlainScreen
  text Label "Level:"
)",
                        "test.ui");
        PlainScreen::told.clear();
        GameInformation::SceneName.clear();
        GameInformation::Tutorial_ID = GameInformation::completedTutorialId;
        manager = Root()->Add<UIScreenManager>();
    }
    static Ref<Node> Root() {
        Ref<Node> root = Node::Create("UiRoot");
        root->SetRect({.sizeDelta = {1280, 720}});
        root->Add<Raycaster>();
        return root;
    }
    void TearDown() override {
        EXPECT_EQ(errors, List<std::string>());
        Loop::Reset();
        Templates::Clear();
        SetLogWatcher(before);
    }
    std::string Open() const {
        std::string names;
        for (auto& screen : manager->GetActiveScreenList()) names += (names.empty() ? "" : " ") + screen->ScreenName();
        return names;
    }
    std::string TakesTaps() const {  // names of the open panels that take taps
        std::string names;
        for (auto& screen : manager->GetActiveScreenList())
            if (auto group = screen->node->Get<CanvasGroup>(); group && group->interactable)
                names += (names.empty() ? "" : " ") + screen->ScreenName();
        return names;
    }
};
}  // namespace

TEST_F(Screens, FlagsDecideWhatStaysOpen) {
    manager->firstScreenName = "Hub";
    Loop::Run(1);
    EXPECT_TRUE(manager->Show("DropSystemPanel"));
    manager->Show("Menu");  // closes all panels but the scene's first one and "DropSystemPanel"
    EXPECT_EQ(Open(), "Menu DropSystemPanel Hub");
    manager->Show("Note");
    Loop::Run(1);
    EXPECT_EQ(TakesTaps(), "Note");
    EXPECT_FALSE(manager->Show("Menu"));  // it is open, and only comes forward
    Loop::Run(1);
    EXPECT_EQ(Open(), "Menu Note DropSystemPanel Hub");
    EXPECT_EQ(TakesTaps(), "Menu");
    EXPECT_EQ(manager->GetActiveScreen("Menu")->node->SiblingIndex(), 3);

    manager->ShowLoadingScreen(1);
    manager->Show("CraftingPanel");
    Loop::Run(1);
    EXPECT_EQ(TakesTaps(), "LoadingWindowPanel");
    auto wheelOf = [&](int number) {
        auto window = manager->GetActiveScreen(number == 1 ? "LoadingWindowPanel" : "LoadingWindowPanel3");
        return window->node->Child(1)->Active();
    };
    manager->ShowLoadingScreen(3);
    Loop::Run(1);
    EXPECT_TRUE(wheelOf(3) && !wheelOf(1)) << "their texts would lie on each other";
    manager->BackLoadingScreen(3);
    Loop::Run(1);
    EXPECT_TRUE(wheelOf(1));
    manager->BackLoadingScreen(1);
    manager->ForceHide("Hub");
    manager->GetActiveScreen("Note")->OnBack();  // closes itself, not the newest panel
    manager->Back(1);
    Loop::Run(1);
    EXPECT_EQ(Open(), "Menu DropSystemPanel Hub");
    EXPECT_EQ(TakesTaps(), "Menu");
    manager->AllBack();
    EXPECT_EQ(Open(), "DropSystemPanel Hub");

    manager->Show("Whole");
    EXPECT_EQ(Open(), "Whole");
    manager->Hide("Whole");
    EXPECT_FALSE(manager->Show("Whole"));  // the panel is still loaded, but it stays closed
    EXPECT_EQ(Open(), "");
    EXPECT_FALSE(manager->Show("NoSuchPanel"));
    EXPECT_EQ(errors.Count(), 1);
    errors.clear();
}

TEST_F(Screens, OnlyLargePopupsHideThePanelsBelow) {
    Templates::Read(R"(
panel Question popup +PlainScreen
  .isModal true
  img Window 560x400
panel Bench popup +PlainScreen
  .isModal true
  img Window 1100x600
)",
                    "popups.ui");
    manager->Show("Menu");
    auto menu = manager->GetActiveScreen("Menu")->node->Get<CanvasGroup>();
    for (auto [popup, alpha] : {std::pair("Question", 1.f), {"Bench", 0.f}}) {
        manager->Show(popup);
        Loop::Run(1);
        EXPECT_EQ(menu->alpha, alpha) << popup;
        manager->Back(1);
        Loop::Run(1);
        EXPECT_EQ(menu->alpha, 1) << popup;
    }
}

TEST_F(Screens, APlainManagerGoesBackToThePanelBefore) {
    auto start = Root()->Add<UIScreenManager_StartScreen>();
    for (auto name : {"Menu", "Labels", "DropSystemPanel"}) start->Show(name);
    EXPECT_TRUE(start->GetActiveScreen("DropSystemPanel")->node->Child(0)->IsActiveIgnoringParents());
    start->Back(1);
    EXPECT_EQ(start->GetActiveScreenList()[0]->ScreenName(), "Labels");
    EXPECT_EQ(start->GetScreenComponent<PlainScreen>()->node->GetInChildren<Text>()->text, "Level:");
    start->AllBack();
    EXPECT_EQ(start->GetActiveScreenList().Count(), 1);
    EXPECT_TRUE(start->IsVisible("Menu"));
}

TEST_F(Screens, ABackBarClosesAsManyAsItSays) {
    Templates::Read(
        "panel Bar +PlainScreen\n"
        "  .isModal true\n"
        "  img Strip top:72 +BackScreen\n"
        "    .Count 2\n"
        "    use BackParts t=Bag does=OnBackButtonClick",
        "bar.ui");
    for (auto name : {"Hub", "Note", "CraftingPanel", "Bar"}) manager->Show(name);
    Loop::Run(2);
    Input::Tap("BackButton");
    EXPECT_EQ(Open(), "Note Hub");
}

// --- Questions

using Question = DynamicYesNoConfirmationScreen;

TEST_F(Screens, YesDoesWhatTheQuestionIsAbout) {
    manager->Show("CraftingPanel");
    int asked = 0;
    Question::Ask("Go on?", [&] { asked++; });
    Loop::Run(20);
    Input::Tap("NoButton");
    EXPECT_EQ(asked, 0);
    EXPECT_EQ(Open(), "CraftingPanel");
    Question::Ask("Go on?", [&] { Question::Ask("Really?", [&] { asked++; }); });
    for (const char* open : {"DynamicYesNoConfirmationPanel CraftingPanel", "CraftingPanel"}) {
        Loop::Run(20);
        Input::Tap("YesButton");
        EXPECT_EQ(Open(), open);  // the first yes opens a second question
    }
    EXPECT_EQ(asked, 1);
}

TEST_F(Screens, AMessageOrANewQuestionAnswersNo) {
    static int goneOn;
    goneOn = 0;
    auto before = std::exchange(Question::resumePausedStage, [] { goneOn++; });
    Question::AskToLeave();  // as if a fight was paused for it
    DynamicErrorScreen::Say("You received an item.");
    Loop::Run(20);
    Input::Tap("OkayButton");
    EXPECT_EQ(goneOn, 1);
    EXPECT_EQ(Open(), "");
    Question::AskToLeave();
    Question::Ask("Go on?");
    EXPECT_EQ(goneOn, 2);
    Question::resumePausedStage = before;
}

TEST_F(Screens, ASecondQuestionForgetsTheFirst) {
    Question::AskToLeave();
    bool moved = false;
    Question::Ask("Change the channel?", [&] { moved = true; });
    Loop::Run(20);
    Input::Tap("YesButton");
    Loop::Run(2);
    EXPECT_TRUE(moved);
    EXPECT_FALSE(Loop::HasQuit());
}

TEST_F(Screens, OnlyYesIsAgreement) {
    auto ask = [](std::optional<bool>& agreed) -> Task { agreed = co_await Question::AskYesNo("Use a ticket?"); };
    for (auto how : {&Question::OnYesButtonClick, &Question::OnNoButtonClick, &Question::OnBack}) {
        std::optional<bool> agreed;
        CoroutineHandler::Instance()->RunCoroutine(ask(agreed));
        Loop::Run(2);
        EXPECT_FALSE(agreed.has_value());
        ((*manager->Open<Question>("DynamicYesNoConfirmationPanel")).*how)();
        Loop::Run(3);
        EXPECT_EQ(agreed, how == &Question::OnYesButtonClick);
    }
    std::optional<bool> first;
    CoroutineHandler::Instance()->RunCoroutine(ask(first));
    Question::Ask("Something else?");
    Loop::Run(3);
    EXPECT_EQ(first, false) << "another question takes its place";
}

TEST_F(Screens, WhoWantsAnAdventureWaitsForTheOthersAndMayNotAnswerAgain) {
    auto prompt = Node::Create("Player")->Add<AdventurePrompt>();
    prompt->LoadLevelConfirm();
    Loop::Run(20);
    Input::Tap("YesButton");
    Loop::Run(10);
    EXPECT_EQ(prompt->nConfirmcount, 1);
    EXPECT_EQ(Open(), "DynamicYesNoConfirmationPanel");
    EXPECT_FALSE(Node::FindActive("YesButton") || Node::FindActive("NoButton"));
    Loop::Run(600);
    EXPECT_EQ(Open(), "") << "nobody else has answered";
    prompt->LoadLevelConfirm();
    Loop::Run(430);
    EXPECT_EQ(Open(), "DynamicErrorPanel") << "silence is a no";
}

TEST_F(Screens, AnotherChannelIsNamedAfterItsPlace) {
    using namespace GameInformation;
    std::string folder = std::filesystem::temp_directory_path() / "screensXXXXXX";
    Files::SetDataFolder(mkdtemp(folder.data()));
    currentServerId = 7;
    activeServerDictionary = {{7, 2}};
    for (const char* kept : {"", "Channel5"}) {  // the channel is only written into a file that exists
        ChannelNumber = 3;
        for (bool together : {true, false}) {
            HubChannels::Move(5, together);
            EXPECT_EQ(toCooperativeLobby, together);
            EXPECT_EQ(ChannelRoomName(), together ? "2:Channel3" : "2:Channel5");
        }
        EXPECT_EQ(ChannelInfo::Read().value_or(ChannelInfo()).ChannelName, kept);
        ChannelInfo{"A longer name than those that follow"}.Write(true);
    }
    currentServerId = 0;
    activeServerDictionary.clear();
    destination = {};
    ChannelNumber = 0;
}

// --- Messages

TEST_F(Screens, OkRepairsWhatLiesBelowThenDoesWhatWasAsked) {
    manager->Show("EquipmentPanel");
    Question::Ask("Still open?");
    int done = 0;
    DynamicErrorScreen::Say("One", [&] { done = done * 10 + 1; });
    auto message = DynamicErrorScreen::Say("Two", [&] { done = done * 10 + 2; });
    EXPECT_EQ(message->messageLabel->text, "Two");
    message->IsLackRestructureStone = message->IsLackAlterationStone = true;
    Loop::Run(20);
    Input::Tap("OkayButton");
    EXPECT_EQ(done, 12);
    EXPECT_EQ(PlainScreen::told[0], "EquipmentPanel.OnMessageClosed");
    EXPECT_TRUE(PlainScreen::told.Contains("stone 2"));  // only one stone is offered, though two are missing
    EXPECT_EQ(Open(), "OptionStoneAdPopUpPanel EquipmentPanel");

    message = DynamicErrorScreen::Say("Three", [&] { done = 0; });
    message->InitializeTradeMessage("Bramble", "");
    EXPECT_EQ(message->messageLabel->text, "");
    message->OnBack();
    EXPECT_EQ(done, 12);

    GameInformation::isDuplicateAccount = true;
    DynamicErrorScreen::Say("Duplicate login detected. \n Please restart again.", [&] { done = 0; });
    manager->StartTask(manager->Open<DynamicErrorScreen>("DynamicErrorPanel")->GameOutTime(3));
    EXPECT_TRUE(Loop::RunUntil(Loop::HasQuit, 3.2));
    EXPECT_EQ(done, 12);
    GameInformation::isDuplicateAccount = false;
}

// A trade's partner or the party's leader can cause all panels to close at any moment.
TEST_F(Screens, WhatClosesAllPanelsLeavesAMessageThatLeadsOn) {
    for (auto panel : {"Hub", "EquipmentPanel"}) manager->Show(panel);
    bool leadsOn = false;
    DynamicErrorScreen::Say("Return to the characters", [&] { leadsOn = true; });
    manager->AllBack();
    EXPECT_EQ(Open(), "DynamicErrorPanel Hub");
    Loop::Run(20);
    Input::Tap("OkayButton");
    EXPECT_TRUE(leadsOn);
    DynamicErrorScreen::Say("No room");
    manager->AllBack();
    EXPECT_EQ(Open(), "Hub");
}

TEST_F(Screens, AMessageCanBePressedWhateverOpensMeanwhile) {
    DynamicErrorScreen::Say("No room");
    manager->Show("Note");
    Loop::Run(20);
    Input::Tap("OkayButton");
    EXPECT_EQ(Open(), "Note");
    DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Gold, "");
    DynamicErrorScreen::Say("No room");
    Question::AskToLeave();  // as the back key does
    Loop::Run(20);
    for (const char* button : {"NoButton", "OkayButton", "CloseButton"}) Input::Tap(button);  // the newest first
    EXPECT_EQ(Open(), "Note");
}

TEST_F(Screens, AShortageLeadsToAnOfferUnlessTheBagCannotGrow) {
    using namespace GameInformation;
    using enum DynamicYesPopUpScreen::Type;
    struct {
        int type;
        const char* message;
        int size;
        List<std::string> offer;
    } cases[] = {{Gold, "", 0, {"PopUpFrontGold"}},
                 {Diamond, "", 0, {"BackDiafront"}},
                 {Stamina, "", 0, {"KeyFrontGold"}},
                 {Other, "Weapon: full", 319, {"BackExtendFront", "bag 1"}},
                 {Other, "Weapon: full", 320, {}},
                 {Other, "Armor and Weapon: full", 320, {}},
                 {Other, "Companion: full", 180, {}},
                 {Other, "Armor: full\nYour bag is almost full.\nWeapon", 320, {"BackExtendFront", "bag 2"}},
                 {Other, "No room", 320, {"BackExtendFront"}},
                 {Other, "NO_SPACE_WEAPON_INVENTORY", 320, {}},
                 {Other, "NO_SPACE_WEAPON_INVENTORY\nAdvance Forward! is over.", 320, {}}};
    for (auto& one : cases) {
        PlainScreen::told.clear();
        Weapon_UnlockInventory_Count = Companion_UnlockInventory_Count = one.size;
        DynamicYesPopUpScreen::Open(one.type, one.message, 10);
        Loop::Run(20);
        EXPECT_EQ(Node::FindActive("Get/Text")->Get<Text>()->text, one.offer.empty() ? "OK" : "Get more")
            << one.message;
        Input::Tap("Get");
        EXPECT_EQ(PlainScreen::told, one.offer) << one.message;
        manager->ForceHide("AdPopUpPanel");
        EXPECT_EQ(Open(), "");
    }
    Weapon_UnlockInventory_Count = Companion_UnlockInventory_Count = 0;
}

TEST_F(Screens, TheFullBagIsKnownInEachLanguage) {
    constexpr std::pair<const char*, const char*> bags[] = {
        {"Weapon", "bag 1"},
        {"Weapons", "bag 1"},
        {"NO_SPACE_WEAPON_INVENTORY", "bag 1"},
        {"Armor", "bag 2"},
        {"NO_SPACE_ARMOR_INVENTORY", "bag 2"},
        {"Costume", "bag 2"},
        {"NO_SPACE_COSTUM_INVENTORY", "bag 2"},
        {"Accessory", "bag 3"},
        {"NO_SPACE_ACCESSORY_INVENTORY", "bag 3"},
        {"Consumables", "bag 4"},
        {"Items", "bag 4"},
        {"Potion", "bag 4"},
        {"NO_SPACE_CONSUMABLE_INVENTORY", "bag 4"},
        {"Material", "bag 4"},
        {"NO_SPACE_MARTERIAL_INVENTORY", "bag 4"},
        {"Companion", "bag 5"},
        {"NO_SPACE_COMPANION_INVENTORY", "bag 5"},
        {"Companion Inventory is full. Reward Companion cannot be received.", "bag 5"}};
    auto text = [](const char* key) { return Localization::Localize(key); };
    for (const char* language : {"", "_eng", "_th", "_vt", "_cn"}) {
        std::string file = Files::ContentFolder() + "/bundles/jsonbundle/LanguageTranslation" + language + ".txt";
        Localization::SetDictionary(ReadDictionary(Files::Read(file).value()));
        for (auto& [word, offered] : bags)
            for (const char* rest :
                 {"", "Anything that doesn't fit will be lost.", "Auto Repeat ends after this stage.",
                  "Auto repeat has stopped.", "\\nAdvance Forward! is over."}) {
                std::string message = Format(text("{0} bag is full."), text(word)) + text(rest);
                PlainScreen::told.clear();
                DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Other, message);
                Loop::Run(20);
                Input::Tap("Get");
                EXPECT_EQ(PlainScreen::told, (List<std::string>{"BackExtendFront", offered})) << message;
                manager->ForceHide("AdPopUpPanel");
            }
    }
    Localization::SetDictionary({});
}

TEST_F(Screens, ANoticeAtTheTopStaysForItsOwnTime) {
    Templates::Read("object Top\n  use TopNotification", "top.ui");
    Templates::Find("Top")->Copy(Node::Create("Here"));
    Ref<Node> banner = TopNotificationManager::Instance()->topNotificationPanel->node;
    TopNotificationManager::ShowText("Party was broken");
    Loop::Run(3 * 60);
    TopNotificationManager::ShowText("Bramble is the party leader.");
    Loop::Run(4 * 60);
    EXPECT_TRUE(banner->Active());
    Loop::Run(70);
    EXPECT_FALSE(banner->Active());
    Templates::Find("Top")->Copy(Node::Create("Second"));
    Loop::Run(1);
    EXPECT_EQ(TopNotificationManager::Instance()->topNotificationPanel->node, banner);  // the second banner was removed
}

// --- Items

TEST_F(Screens, ItemsAppearOneAfterTheOtherAndClosingEndsIt) {
    for (bool closeEarly : {true, false}) {
        manager->Show("DynamicGetMultiItemViewPanel");
        auto reveal = manager->Open<DynamicGetMulitItemViewScreen>("DynamicGetMultiItemViewPanel");
        reveal->SetGauge(2, 2, "icon_gift");
        CoroutineHandler::Instance()->RunCoroutine(reveal->StartOpenItemCoroutine());
        reveal->SetItemList(0, Reward::Of(Reward::InventoryNumbers, 6, "Gold", 500));
        reveal->SetItemList(0, Reward::Of(Reward::InventoryNumbers, 1, "Sword", 1));  // slot 0 is taken
        reveal->SetItemList(3, Reward::Of(Reward::InventoryNumbers, 1, "Sword", 1));
        Loop::Run(3);
        EXPECT_EQ(reveal->GetSlot(0)->itemCountText->text, "500");
        EXPECT_LT(reveal->slotObjArray[3]->LocalScale().x, .1f);
        if (closeEarly)
            reveal->OnBack();
        else {
            Loop::Run(40);
            EXPECT_EQ(reveal->slotObjArray[3]->LocalScale().x, 1);
            EXPECT_FALSE(reveal->slotObjArray[1]->IsActiveIgnoringParents());
            EXPECT_EQ(reveal->gaugeText->text, "2 / 2");
            EXPECT_FALSE(reveal->chanceText->text.empty());
            Input::Tap("closeBtn");
        }
        Loop::Run(30);
        EXPECT_EQ(Open(), "");
    }
}

TEST_F(Screens, ACountWrapsBetweenItsBounds) {
    manager->Show("DynamicItemCountActionPanel");
    auto popup = manager->Open<DynamicItemCountActionScreen>("DynamicItemCountActionPanel");
    auto beads = Shared<MaterialItem>::New();
    beads->materialName = "Glass marble";
    beads->materialCount = 3;
    popup->SetItem(beads, "Open bead");
    popup->itemMaxCount = 5;
    int used = 0;
    popup->SetStartAction([&] { used = popup->itemCount; });
    Loop::Run(20);
    struct {
        int from;
        const char* button;
        int to;
    } taps[] = {{1, "Step-1", 3}, {5, "Step1", 1}, {2, "Step10", 3}, {3, "Step10", 1}, {1, "Step1", 2}};
    for (auto& tap : taps) {
        popup->itemCount = tap.from;
        Input::Tap(tap.button);
        EXPECT_EQ(popup->itemCountText->text, std::to_string(tap.to)) << tap.from << tap.button;
    }
    Input::Tap("Start");
    EXPECT_EQ(used, 2);
    EXPECT_EQ(Open(), "");
}

TEST_F(Screens, ChoicesRunAndOnlyCloseCloses) {
    manager->Show("CustomPopupPanel");
    auto popup = manager->Open<CustomPopupScreen>("CustomPopupPanel");
    popup->InitScreen(List<std::string>(8, "Level up"));  // more than there are buttons
    int chosen = 0, closed = 0;
    popup->SetBtnAction(1, [&] { chosen++; });
    popup->SetCancelBtnAction([&] { closed++; });
    Loop::Run(20);
    Input::Tap(popup->m_buttonList[1]->node);
    EXPECT_EQ(chosen, 1);
    EXPECT_TRUE(manager->IsVisible("CustomPopupPanel"));
    Input::Tap("m_cancelBtn");
    EXPECT_EQ(closed, 1);
    EXPECT_EQ(Open(), "");
}
