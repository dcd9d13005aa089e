#include "game/flow/hub/Greetings.h"

#include "engine/device/Device.h"
#include "engine/template/Templates.h"
#include "game/battle/player/PlayerSpawner_Photon.h"
#include "game/core/records/IAPInformation.h"
#include "game/core/records/PlayerRewardData.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/Endings.h"
#include "game/core/runtime/PlayerSaveData.h"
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

// Nobody has asked for them, so what is not there is not missed.
static Ref<ActiveScreen> Greet(const char* panel) {
    if (!Templates::Find(panel)) return {};
    UIScreenManager::Instance()->Show(panel);
    return UIScreenManager::Instance()->GetActiveScreen(panel);
}

// The first reward that is due: once after signing in, and with a new level. The others wait among the benefits.
static void CheckLvPopUp() {
    if (!std::exchange(playerLvEvent, false)) return;
    auto& steps = rewardData.levelListCheck;
    lvEventIndex = -1;
    for (int i = 0; i < steps.Count() && lvEventIndex < 0; i++)
        if (!steps[i].RewardCheck && PlayerLevel >= steps[i].need_Point) lvEventIndex = i;
    if (lvEventIndex >= 0)
        if (auto panel = Greet("LevelUpRewardPnel")) panel->node->SetLastSibling();
}

static void OfferTogether() {
    using Shop = IAPInformation;
    constexpr const char* panel = "AdPopUpPanel";
    if (!toCooperativeLobby || Shop::curCooperativeProductID.empty()) return;
    auto popup = Greet(panel);
    if (!popup) return;
    auto screens = UIScreenManager::Instance();
    std::string price = GameManager::ReturnMoneyCode() + " " + Shop::curCooperativeProductPrice;
    screens->Tell(panel, "InitCooperativePackage",
                  {Shop::curCooperativeProductName, price, Shop::curCooperativeProductID});
    screens->Tell(panel, "SetPosition", {3});
    screens->Lift(*popup, 5);
}

static void OfferForLevel() {
    if (buyCount >= possBuyCount || adLevelEvent <= 0 || LevelEventExit) return;
    auto screens = UIScreenManager::Instance();
    if (screens->IsVisible("DynamicYesPopUpPanel")) return;
    if (auto error = screens->GetActiveScreen<DynamicErrorScreen>())
        error->onOkayButtonClick.push_back(AdPopUpScreen::BuyLevelPopUp);
    else
        AdPopUpScreen::BuyLevelPopUp();
}

static void CheckPopUp() {
    if (playerLvEvent) return;
    auto screens = UIScreenManager::Instance();
    if (std::exchange(DyingInPvpArea, false) && Greet("AdPopUpPanel"))  // who fell to others learns how to get stronger
        screens->Tell("AdPopUpPanel", "init", {"PvpNeedsHpFront", "BackExtendButton", "CharacterReinforceScreen"});
    if (!PhoneService::Billing().Ready()) return;  // nobody is greeted by what cannot be bought here
    OfferForLevel();
    OfferTogether();
}

static void ShowGiftCard() {
    if (IsGiftCard || !TutorialDone() || EventBannerSlideScreen::Next(0) < 0) return;
    if (Greet("EventBannerSlidePanel")) UIScreenManager::Instance()->Tell("EventBannerSlidePanel", "InitWindow");
}
void Greetings::ShowSpecialEventScreen() {
    if (!underWay && isSpecialEvent && TutorialDone()) Greet("SpecialEventPanel");
}

static bool NewsCome() {  // once, after the character has been chosen
    auto hub = LobbyGenerator::instance;
    return Greetings::wanted && IsEventImageShow && hub && hub->isFromCharSelToLobby;
}
static void AnnounceGatheringPlace() {
    if (PlayerSaveData::Reload(PlayerLevel)) DynamicErrorScreen::Say("user_can_entrance_gather_place_text");
}
static void ShowDaysGift() {
    if (isReceivedToday) Greet("DailyRewardsPanel");
}
static void ShowNews() {
    if (NewsCome() && Greet("EventPanel")) LobbyGenerator::instance->isFromCharSelToLobby = false;
}
static void ShowDaysStamp() {  // of an event that counts days
    DailyRewardsScreen::ShowNext();
}
static void OfferVisit() {
    if (isSpecialEvent) Greet("SpecialEventPanel");
}

static Task BareVillage() {
    co_await Until([] { return SceneName != "Lobby" || Guide::InVillage(); });
}

// Each stands alone: three at most to who signs in first that day, later one. The rest waits for the next return.
static Task GreetOneByOne() {
    constexpr int first = 3, later = 1;
    struct UnderWay {
        UnderWay() { Greetings::underWay = true; }
        ~UnderWay() { Greetings::underWay = false; }
    } underWay;
    auto hub = LobbyGenerator::instance;
    bool signsIn = hub && hub->isFromCharSelToLobby;
    if (signsIn && !isReceivedToday) {  // both have greeted earlier today; the visit waits among the events
        DailyRewardsScreen::onBackAction.clear();
        SpecialEventPanel::waits |= std::exchange(isSpecialEvent, false);
    }
    int left = signsIn && isReceivedToday ? first : later;
    for (auto greet : {AnnounceGatheringPlace, ShowDaysGift, CheckLvPopUp, CheckPopUp, ShowNews, ShowDaysStamp,
                       OfferVisit, ShowGiftCard}) {
        if (toCooperativeLobby && greet != CheckPopUp) continue;  // one comes to the temple's hall to fight
        co_await BareVillage();
        if (SceneName != "Lobby" || !left) co_return;
        greet();
        if (!Guide::InVillage()) left--;
    }
    co_await BareVillage();
}

static TaskHandle greeting;
static Ref<LobbyGenerator> greeted;  // who stands there once more after a lost line has not gone anywhere
static const bool greets = (PlayerSpawner_Photon::onSpawned.push_back([](Ref<Node>) {
    if (SceneName != "Lobby" || !TutorialDone()) return;
    if (auto hub = LobbyGenerator::instance; !hub || std::exchange(greeted, hub) == hub) return;
    greeting.Stop();
    if (Greetings::wanted && !Tutorialing) greeting = CoroutineHandler::Instance()->RunCoroutine(GreetOneByOne());
}),
                            EndsWithCharacter([] { greeting.Stop(); }));
