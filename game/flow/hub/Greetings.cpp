#include "game/flow/hub/Greetings.h"

#include "engine/device/Device.h"
#include "engine/template/Templates.h"
#include "game/battle/player/PlayerSpawner_Photon.h"
#include "game/core/records/IAPInformation.h"
#include "game/core/records/PlayerRewardData.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Offers.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/economy/offers/AdPopUpScreen.h"
#include "game/events/EventScreens.h"
#include "game/events/news/EventBannerSlideScreen.h"
#include "game/flow/guide/Guide.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/social/daily/DailyRewardsScreen.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesPopUpScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

// Opens a greeting's panel if the game has it. If not, there is no message, as the player has not asked for it.
static Ref<ActiveScreen> ShowGreeting(const char* panel) {
    if (!Templates::Find(panel)) return {};
    UIScreenManager::Instance()->Show(panel);
    return UIScreenManager::Instance()->GetActiveScreen(panel);
}

// Shows the first unclaimed level reward, once after signing in and once for a new level. The player can claim the
// others in the panel of benefits.
static void CheckLvPopUp() {
    if (!playerLvEvent) return;
    playerLvEvent = false;
    auto& steps = rewardData.levelListCheck;
    auto unclaimed =
        std::ranges::find_if(steps, [](auto& step) { return !step.RewardCheck && PlayerLevel >= step.need_Point; });
    const bool isThere = unclaimed != steps.end();
    lvEventIndex = isThere ? int(unclaimed - steps.begin()) : -1;
    if (!isThere) return;
    if (auto panel = ShowGreeting("LevelUpRewardPnel")) panel->node->MakeLastSibling();
}

static void OfferCooperativePackage() {
    using Shop = IAPInformation;
    constexpr const char* panel = "AdPopUpPanel";
    if (!toCooperativeLobby || Shop::curCooperativeProductID.empty()) return;
    auto popup = ShowGreeting(panel);
    if (!popup) return;
    auto screens = UIScreenManager::Instance();
    std::string price = GameManager::ReturnMoneyCode() + " " + Shop::curCooperativeProductPrice;
    screens->CallScreen(panel, "InitCooperativePackage",
                        {Shop::curCooperativeProductName, price, Shop::curCooperativeProductID});
    constexpr int placeBesidePicture = 3, lowestLayer = 5;
    screens->CallScreen(panel, "SetPosition", {placeBesidePicture});
    screens->RaisePopup(*popup, lowestLayer);
}

static void OfferLevelPackage() {
    const bool isOffered = buyCount < possBuyCount && adLevelEvent > 0;
    const bool hasPlayerClosedIt = LevelEventExit;
    if (!isOffered || hasPlayerClosedIt) return;
    auto screens = UIScreenManager::Instance();
    if (screens->IsVisible("DynamicYesPopUpPanel")) return;
    if (auto error = screens->GetActiveScreen<DynamicErrorScreen>())
        error->onOkayButtonClick.push_back(AdPopUpScreen::BuyLevelPopUp);
    else
        AdPopUpScreen::BuyLevelPopUp();
}

static void CheckPopUp() {
    if (playerLvEvent) return;  // a level's reward comes first
    if (DyingInPvpArea) {       // a player who lost to others is shown how to get stronger
        DyingInPvpArea = false;
        if (ShowGreeting("AdPopUpPanel"))
            UIScreenManager::Instance()->CallScreen(
                "AdPopUpPanel", "init", {"PvpNeedsHpFront", "BackExtendButton", "CharacterReinforceScreen"});
    }
    if (!PhoneService::Billing().Ready()) return;  // without a store there is nothing to offer
    OfferLevelPackage();
    OfferCooperativePackage();
}

static void ShowGiftCard() {
    const bool hasBanner = EventBannerSlideScreen::Next(0) >= 0;
    if (IsGiftCard || !TutorialDone() || !hasBanner) return;
    if (ShowGreeting("EventBannerSlidePanel"))
        UIScreenManager::Instance()->CallScreen("EventBannerSlidePanel", "InitWindow");
}
void Greetings::ShowSpecialEventScreen() {
    if (!isRunning && isSpecialEvent && TutorialDone()) ShowGreeting("SpecialEventPanel");
}

static bool IsNewsDue() {  // after the player has chosen the character, until ShowNews has shown it
    auto hub = LobbyGenerator::instance;
    return Greetings::isEnabled && IsEventImageShow && hub && hub->isFromCharSelToLobby;
}
static void AnnounceGatheringPlace() {
    if (PlayerSaveData::Reload(PlayerLevel)) DynamicErrorScreen::Say("user_can_entrance_gather_place_text");
}
static void ShowDailyGift() {
    if (isReceivedToday) ShowGreeting("DailyRewardsPanel");
}
static void ShowNews() {
    if (IsNewsDue() && ShowGreeting("EventPanel")) LobbyGenerator::instance->isFromCharSelToLobby = false;
}
static void ShowDailyStamp() {  // opens the panel of an event that counts the days of play, if one runs
    DailyRewardsScreen::RunNextBackAction();
}
static void ShowVisitGift() {
    if (isSpecialEvent) ShowGreeting("SpecialEventPanel");
}

static Task WaitUntilPanelsClose() {
    co_await Until([] { return SceneName != "Lobby" || Guide::IsVillageInFront(); });
}

// Leaves out the day's stamp and the gift for a visit. If the player has not claimed that gift, he still finds it among
// the events.
static void SkipGreetingsSeenToday() {
    DailyRewardsScreen::onBackAction.clear();
    if (isSpecialEvent) SpecialEventPanel::waits = true;
    isSpecialEvent = false;
}

struct RunningGreetings {
    RunningGreetings() { Greetings::isRunning = true; }
    ~RunningGreetings() { Greetings::isRunning = false; }
};

// Shows the greetings one after the other: at most three at the day's first sign-in, otherwise one. The others wait
// until the player comes to the village again.
static Task GreetOneByOne() {
    constexpr int mostAtFirstSignIn = 3, mostLater = 1;
    RunningGreetings running;
    auto hub = LobbyGenerator::instance;
    const bool signsIn = hub && hub->isFromCharSelToLobby;
    const bool isFirstSignInToday = signsIn && isReceivedToday;
    if (signsIn && !isFirstSignInToday) SkipGreetingsSeenToday();
    int panelsLeft = isFirstSignInToday ? mostAtFirstSignIn : mostLater;
    for (auto greet : {AnnounceGatheringPlace, ShowDailyGift, CheckLvPopUp, CheckPopUp, ShowNews, ShowDailyStamp,
                       ShowVisitGift, ShowGiftCard}) {
        // In the temple's hall only CheckPopUp may run, because players come there to fight.
        if (toCooperativeLobby && greet != CheckPopUp) continue;
        co_await WaitUntilPanelsClose();
        if (SceneName != "Lobby" || !panelsLeft) co_return;
        greet();
        const bool hasOpenedPanel = !Guide::IsVillageInFront();
        if (hasOpenedPanel) panelsLeft--;
    }
    co_await WaitUntilPanelsClose();
}

static TaskHandle greeting;
static Ref<LobbyGenerator> lastGreetedHub;  // a player who reconnects in the same village is not greeted again
static const bool greetingsRegistered = [] {
    PlayerSpawner_Photon::onCharacterSpawned.push_back([](Ref<Node>) {
        if (SceneName != "Lobby" || !TutorialDone()) return;
        auto hub = LobbyGenerator::instance;
        if (!hub || hub == lastGreetedHub) return;
        lastGreetedHub = hub;
        greeting.Stop();
        if (Greetings::isEnabled && !Tutorialing)
            greeting = CoroutineHandler::Instance()->RunCoroutine(GreetOneByOne());
    });
    return ResetOnCharacterChange([] { greeting.Stop(); });
}();
