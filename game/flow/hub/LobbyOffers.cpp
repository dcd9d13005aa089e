#include "game/flow/hub/LobbyOffers.h"

#include "engine/net/events/EventClient.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/BuildData.h"
#include "game/core/runtime/ServerTime.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/GameDictionary.h"
#include "game/core/tables/Recipes.h"
#include "game/core/text/Localization.h"
#include "game/economy/offers/AdPopUpScreen.h"
#include "game/economy/store/IAP.h"
#include "game/events/EventManager.h"
#include "game/events/EventScreens.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(LobbyOffers, Component, levelPackageButton, packgeMall_Icon, limitedExchange_Icon, diaBenefitButton,
       rouletteEventButton, eventComingSoonDim, cafeButton, snsButton, packgeTimeText, limitedExchangeTimeText,
       m_cafeBtntext)
CALLS(LobbyOffers, OnLevelPackageButtonClick, OnPackgeItemButtonClick, OnTicketTradeItemButtonClick,
      OnRouletteEventButtonClick, OnNaverButtonClick)

void LobbyOffers::OnFirstFrame() {
    // Static, so that it is registered only once.
    [[maybe_unused]] static const int listens = EventClient::Game().On("BOX_GAUGE_INFO", SetLimitedProduct);
    diaBenefitButton->SetActive(!IsHadBenefits);
    bool eventsRun = EventManager::Instance().NeedEventButtonCount > 0;
    rouletteEventButton->SetActive(eventsRun);
    eventComingSoonDim->SetActive(!eventsRun);
    using enum BuildData::LocateType;
    auto locate = BuildData::Instance().locate;
    bool hasOtherPages = locate == Taiwan || locate == Thailand;
    snsButton->SetActive(hasOtherPages);
    m_cafeBtntext->text = Localization::Localize(hasOtherPages ? "Facebook" : "Cafe");
    cafeButton->SetActive(!ClientVersion::OPEN_SNS().empty());
    StartTask(ReloadExpiredOffers());
}

// Loads the offers again once one of them has ended, because the next one often begins at once.
Task LobbyOffers::ReloadExpiredOffers() {
    auto& shop = GameDictionary::exchangeLimitedShopData;
    auto isOver = [&] { return ServerNow() >= PackgeItem_EndTime || (shop && ServerNow() >= shop->endDate); };
    constexpr float pause = 10;
    while (!isOver()) co_await Seconds(pause);
    co_await Seconds(pause);  // by then the offer has also ended on the servers
    co_await GameDictionary::LoadLimitedShop();
    constexpr bool reload = true;
    co_await ServerFunction::IAP().Item(reload);
}

void LobbyOffers::ShowOffer(Ref<Node> icon, Ref<Text> label, const char* dayWord, DateTime start, DateTime end) {
    DateTime now = ServerNow();
    icon->SetActive(now >= start && now < end);
    if (!icon->IsActiveIgnoringParents()) return;
    const TimeSpan left = end - now;
    // Hours and minutes; in the last hour minutes and seconds.
    const bool isLastHour = left.TotalHours() < 1;
    const int larger = isLastHour ? left.Minutes() : left.Hours();
    const int smaller = isLastHour ? left.Seconds() : left.Minutes();
    // Without WithUnit's blank, as the button is narrow.
    label->text = Format("{0}{1} {2}:{3:D2}", left.Days(), Localization::Localize(dayWord), larger, smaller);
}
void LobbyOffers::OnFrame() {
    levelPackageButton->SetActive(TutorialDone() && buyCount != possBuyCount && adLevelEvent > 0);
    ShowOffer(packgeMall_Icon, packgeTimeText, "Day", PackgeItem_StartTime, PackgeItem_EndTime);
    if (auto& shop = GameDictionary::exchangeLimitedShopData)
        ShowOffer(limitedExchange_Icon, limitedExchangeTimeText, "day", shop->startDate, shop->endDate);
}

void LobbyOffers::OnLevelPackageButtonClick() {
    SoundManager::PlayButtonTapSFX();
    AdPopUpScreen::BuyLevelPopUp();
}

void LobbyOffers::OpenPackages(PackageKind kind) {
    if (PanelEntrances::Press("PackgeItemPanel"))
        UIScreenManager::Instance()->CallScreen("PackgeItemPanel", "Init", {int(kind)});
}

void LobbyOffers::OnRouletteEventButtonClick() {
    auto& events = EventManager::Instance();
    if (events.NeedEventButtonCount > 1) return void(PanelEntrances::Press("EventListPanel"));
    if (events.NeedEventButtonCount < 1) return;
    for (int i = 0; i < events.eventIDList.Count(); i++) {
        const bool needsButton = events.eventTypeList[i] <= EventManager::MegaEvent;  // not a banner, nor a survey
        if (needsButton) return void(OpenEvent(events.eventIDList[i]));
    }
}

void LobbyOffers::OnNaverButtonClick() {
    if (!TutorialDone()) return;
    SoundManager::PlayButtonTapSFX();
    DynamicErrorScreen::OpenWebPage(ClientVersion::OPEN_SNS());
}
