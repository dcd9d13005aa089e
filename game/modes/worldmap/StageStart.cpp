// From a chosen stage into battle: stamina is asked for and paid, then the loading screen takes over.
#include "engine/data/Format.h"
#include "engine/device/Device.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/battle/stage/StageCalls.h"
#include "game/core/records/PartyState.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/LeavePlay.h"
#include "game/flow/Ways.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/modes/worldmap/PartyStart.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/modes/worldmap/WorldMapStartScreen.h"
#include "game/net/Ask.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/DynamicYesPopUpScreen.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;
using Question = DynamicYesNoConfirmationScreen;

static const bool runResetRegistered =
    ResetOnCharacterChange(IsCharging, isAutoRepeat, ChargingEnd, GameInformation::OnReplayButtonClick, fromCollection);
static const bool stageEntryRegistered = [] {
    renewForest::enterChosenStage = WorldMapStartScreen::WorldMapStartFunction;
    return true;
}();
static TaskHandle startTask;  // runs while the player is asked about the price, or pays it

static void StopAutoAdvance() {
    const bool lacksStamina = PlayerStamina < PlayerRequiredStamina;
    ChargingEnd = lacksStamina;  // if true, the village says so
    LeaveStage::Now();
}

void WorldMapStartScreen::CancelStart() {
    OnReplayButtonClick = false;
    stamina = 0;
    auto screens = UIScreenManager::Instance();
    if (auto panel = screens->Open<WorldMapStartScreen>("WorldMapStartPanel")) panel->startObject->interactable = true;
    screens->CallScreen("DropSystemPanel", "ShowButton");
    const bool wasAutoAdvance = IsCharging;  // from stage to stage, without the player
    if (!wasAutoAdvance) return;
    IsCharging = false;
    isAutoRepeat = false;
    const bool hasFallenInStage = CurHp < 1 && GeneratorParent::forestGenerator;
    if (!hasFallenInStage) return;
    // The stage has nothing left to do for a player who has fallen.
    LeavePlay::KeepMessageForNextScene();
    LeaveStage::Now();
}

static Task OfferStardust(int missing) {
    constexpr const char* offer =
        "You do not have enough stamina. Do you wish to use {0} Stamina + {1} Stardustto continue?";
    bool agrees = co_await Question::AskYesNo(Format(Localization::Localize(offer), PlayerStamina, missing));
    if (agrees && PartyOrders::MayEnterSoloMode()) {  // the player may be in a party by now: members don't pay
        WorldMapStartScreen::stamina = 1;             // the missing stamina is paid with stardust
        co_return WorldMapStartScreen::StartChecking();
    }
    isAutoRepeat = false;
    SetisAutoPlay(false);
    WorldMapStartScreen::CancelStart();
}

static void Enter() {
    OnReplayButtonClick = false;
    const bool isAlone = PartyLink::partyState == PartyState::NONE;
    const bool hasStory =
        isAlone && TutorialDone() && WorldMapStartScreen::tellStory && WorldMapStartScreen::tellStory();
    if (hasStory) return;  // the stage begins after it
    Ways::To("Forest", ForestType::FOREST, isAlone ? "" : PartyLink::room);
}

static bool HasAgreedToStardust() { return WorldMapStartScreen::stamina == 1; }

// Asks the server to take the stage's stamina. If the player has agreed, he pays what he lacks with stardust.
static TaskOf<Answer> TakeStamina() {
    const bool withStardust = HasAgreedToStardust();
    const int missing = withStardust ? std::max(0, PlayerRequiredStamina - PlayerStamina) : 0;
    return Ask({.script = "UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina",
                .root = "CharacterUseStamina",
                .form = {{"stage", std::to_string(StageAvailable)}, {"use", withStardust ? "1" : "0"}},
                .bags = withStardust ? renewInventory::Materials : 0,  // the bag that holds stardust
                .take = [missing](const JSONNode& data) {
                    if (missing) {
                        PlayerStardust -= missing;
                        PlayerStamina = 0;
                    }
                    if (data.HasKey("stamina")) PlayerStamina = data["stamina"].AsInt();
                }});
}

static Task Pay() {
    if (!co_await TakeStamina()) co_return WorldMapStartScreen::CancelStart();
    WorldMapStartScreen::stamina = 0;
    constexpr int stage = 2;
    FirebaseAnalyticsManager::SelectContent(stage);
    SoundManager::PlaySFXDontDestroy("StartButton");
    Enter();
}

// Begins if the player has enough stamina. Otherwise offers to pay with stardust, or says what is missing.
static void StartAlone() {
    const int missing = PlayerRequiredStamina - PlayerStamina;
    if (!TutorialDone() || missing <= 0) return WorldMapStartScreen::StartChecking();
    if (PlayerStardust >= missing) {
        // The screen manager runs this task: it ends with the scene, like the question.
        startTask = UIScreenManager::Instance()->StartTask(OfferStardust(missing));
        return;
    }
    const bool isAutoAdvance = IsCharging;
    if (isAutoAdvance) return StopAutoAdvance();
    WorldMapStartScreen::CancelStart();
    DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Stamina);
}

void WorldMapStartScreen::WorldMapStartFunction() {
    if (startTask.Running() || Scenes::Active() == "LoadingScreen") return;
    const bool isMember = PartyLink::partyState == PartyState::MEMBER;  // who goes along: the leader has paid
    // The guide's own fight is won, and until the guide is done, no other counts.
    const bool bringsNothing = Tutorial_ID > 0 && !TutorialDone() && !isMember;
    if (bringsNothing) DynamicErrorScreen::Say("You cannot do this during the tutorial.");
    if (bringsNothing || !Device::Online()) return CancelStart();
    stamina = 0;                            // no stardust, unless the player agrees
    const bool isAutoAdvance = IsCharging;  // stage after stage, without the player
    WorldMapStage::Choose(StageAvailable, !isAutoAdvance);
    if (PartyLink::partyState == PartyState::NONE) return StartAlone();
    if (isAutoAdvance) return StopAutoAdvance();  // which is only for players without a party
    if (isMember) return StartChecking();
    startTask = CoroutineHandler::Instance()->RunCoroutine(PartyStart::StartIfAllMembersCanPay());
}

void WorldMapStartScreen::StartChecking() {
    const bool isAutoAdvance = IsCharging, isReplay = OnReplayButtonClick;
    const bool comesFromPanel = !isAutoAdvance && !isReplay;  // where the team may have changed
    if (comesFromPanel) CompanionTeam::Save();
    if (PartyLink::partyState == PartyState::MASTER)
        startTask = CoroutineHandler::Instance()->RunCoroutine(PartyStart::PayAndEnter());
    else if (PartyLink::partyState == PartyState::NONE && TutorialDone())
        startTask = CoroutineHandler::Instance()->RunCoroutine(Pay());
    else
        Enter();
}

// --- Stage after stage, until stamina or the bag ends it

// Tells the player if a bag is full, and then returns true. The run would end after its first stage, and lose what that
// gave.
static TaskOf<bool> WarnOfFullBag() {
    using enum InventoryDataHandler::InventoryType;
    auto& bags = InventoryDataHandler::Instance();
    co_await Connecting::CoverIfSlow(
        bags.LoadInventoryData(InventoryDataHandler::everything | InventoryDataHandler::companions));
    for (auto bag : {WEAPON, ARMOR, COMPANION, MATERIAL, CONSUMABLE})
        if (bags.InventoryFullCheck(bag)) co_return true;
    co_return false;
}

static Task Advance() {
    if (!PartyOrders::MayEnterSoloMode()) co_return;
    const int newest = std::min(MaxStageAvailable(), GameManager::MAX_STAGENUM - 1);
    StageAvailable = newest;
    co_await CoroutineHandler::Instance()->RunCoroutine(renewForest::SetRequiredStamina());
    if (StageAvailable != newest) co_return;   // another stage was chosen meanwhile
    if (PlayerRequiredStamina < 0) co_return;  // the request has failed, and the player has been told why
    if (PlayerStamina + PlayerStardust < PlayerRequiredStamina)
        co_return DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Stamina);
    if (co_await WarnOfFullBag()) co_return;
    IsCharging = isAutoRepeat = true;
    SetisAutoPlay(true);
    WorldMapStartScreen::WorldMapStartFunction();
}

// A line in the player's language. If it belongs to a list, it begins with a bullet.
static std::string LineOfRules(const char* text) {
    const std::string line = Localization::Localize(text);
    const bool isInList = line.starts_with("- ");
    return isInList ? "• " + line.substr(2) : line;
}

static std::string RulesOfAutoAdvance() {
    constexpr const char* afterEachStage =
        "When cleared, proceed automatically to the next stage, and when the character dies, move on to the previous "
        "stage to continue the battle.";
    std::string rules = LineOfRules("Let's start with the last clear stage.");
    rules += "\n" + LineOfRules(afterEachStage);
    rules += "\n\n<color=#FFD66B>" + LineOfRules("Precautions") + "</color>";
    rules += "<color=#CFE0DC>";
    rules += "\n" + LineOfRules("- Applies immediately.");
    rules += "\n" + LineOfRules("- Each stage costs stamina.");
    rules += "\n" + LineOfRules("- Advance Forward ends in the following cases.");
    rules += "\n" + LineOfRules("- It stops if you fall with better gear in your bag.");
    rules += "\n" + LineOfRules("- When there is no room in the bag.");
    return rules + "</color>";
}

static void EnlargeWindow(Question& question) {
    Ref<Node> window = question.node->Child(0);
    window->SetSize({760, 540});
    window->Get<Image>()->sprite = Sprites::Find("renewuiresource", "window_plain");
}

static void SetInSmallType(Text& longText) {
    longText.align = TextAlign::MiddleLeft;
    longText.maxSize = 23;
    longText.lineSpacing = 1.1f;
}

void WorldMapStartScreen::OfferAutoAdvance() {
    if (!TutorialDone()) return void(DynamicErrorScreen::Say("You cannot do this during the tutorial."));
    auto onYes = [] { CoroutineHandler::Instance()->RunCoroutine(Advance()); };
    auto question = Question::Ask("", onYes);  // the window gets its long text below
    question->InitializeTitle("Advance forward!");
    question->InitializeMessage(RulesOfAutoAdvance());
    EnlargeWindow(*question);
    SetInSmallType(*question->messageLabel);
}
