// What greets the player in the village: a reward for a new level, a hint, an offer, what is on.
#include "engine/device/Device.h"
#include "engine/template/Templates.h"
#include "game/battle/player/Greetings.h"
#include "game/battle/player/PlayerSpawner_Photon.h"
#include "game/core/records/ChatLink.h"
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
#include "game/events/EventBannerSlideScreen.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/flow/hub/LobbyHUDScreen.h"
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

static int nextLevelGift = 0;  // who puts one off finds it among the benefits, and is not greeted by it again
static bool newsWait = false;
static const bool greetingsEnd = EndsWithCharacter(nextLevelGift, newsWait);

// The first reward that is due; whether another one waits is asked at the next visit.
void PlayerSpawner_Photon::CheckLvPopUp() {
    if (!playerLvEvent) return;
    auto& steps = rewardData.levelListCheck;
    auto due = [&](int i) { return !steps[i].RewardCheck && PlayerLevel >= steps[i].need_Point; };
    int first = nextLevelGift;
    while (first < steps.Count() && !due(first)) first++;
    lvEventIndex = first < steps.Count() ? first : -1;
    if (first + 1 >= steps.Count()) playerLvEvent = false;
    if (lvEventIndex >= 0) nextLevelGift = first + 1;
    if (lvEventIndex >= 0)
        if (auto panel = Greet("LevelUpRewardPnel")) panel->node->SetLastSibling();
}

static void OfferTogether() {
    using Shop = IAPInformation;
    constexpr const char* panel = "AdPopUpPanel";
    if (!toCooperativeLobby || Shop::curCooperativeProductName.empty()) return;
    auto popup = Greet(panel);
    if (!popup) return;
    Shop::curCooperativePerachased = Shop::curCooperativeProductName;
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

void PlayerSpawner_Photon::CheckPopUp() {
    if (playerLvEvent) return;
    auto screens = UIScreenManager::Instance();
    if (std::exchange(DyingInPvpArea, false) && Greet("AdPopUpPanel"))  // who fell to others learns how to get stronger
        screens->Tell("AdPopUpPanel", "init", {"PvpNeedsHpFront", "BackExtendButton", "CharacterReinforceScreen"});
    if (!PhoneService::Billing().Ready()) return;  // nobody is greeted by what cannot be bought here
    OfferForLevel();
    OfferTogether();
}

void PlayerSpawner_Photon::ShowGiftCard() {
    if (IsGiftCard || !TutorialDone() || EventBannerSlideScreen::Next(0) < 0) return;
    if (Greet("EventBannerSlidePanel")) UIScreenManager::Instance()->Tell("EventBannerSlidePanel", "InitWindow");
}
void PlayerSpawner_Photon::ShowSpecialEventScreen() {
    if (isSpecialEvent && TutorialDone()) Greet("SpecialEventPanel");
}

static bool NewsCome() {  // once, after the character has been chosen
    auto hub = LobbyGenerator::instance;
    return Greetings::wanted && IsEventImageShow && hub && hub->isFromCharSelToLobby;
}
static Task GreetOneByOne() {
    using Spawner = PlayerSpawner_Photon;
    auto& open = UIScreenManager::Instance()->GetActiveScreenList();
    int before = open.Count();
    newsWait |= NewsCome();
    std::vector<void (*)()> greetings = {[] {
        if (PlayerSaveData::Reload(PlayerLevel)) DynamicErrorScreen::Say("user_can_entrance_gather_place_text");
    }};
    if (isReceivedToday)  // the day's gifts are up to three windows: the others wait for the next return
        greetings.push_back([] { Greet("DailyRewardsPanel"); });
    else
        greetings.insert(greetings.end(), {Spawner::CheckLvPopUp, Spawner::CheckPopUp,
                                           [] {
                                               if (std::exchange(newsWait, false)) Greet("EventPanel");
                                           },
                                           Spawner::ShowGiftCard});
    for (auto greet : greetings) {
        greet();
        co_await Until([&] { return SceneName != "Lobby" || open.Count() <= before; });
        if (SceneName != "Lobby") co_return;
    }
}

static const bool greets = (PlayerSpawner_Photon::onSpawned.push_back([](Ref<Node>) {
    if (SceneName != "Lobby" || !TutorialDone()) return;
    if (!NewsCome()) ChatLink::hideChatUI(false), ChatLink::OpenChatBox(true);
    if (Greetings::wanted) CoroutineHandler::Instance()->RunCoroutine(GreetOneByOne());
}),
                            true);
