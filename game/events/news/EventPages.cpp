#include "game/events/news/EventPages.h"

#include "engine/data/Format.h"
#include "engine/data/Settings.h"
#include "engine/ui/Graphics.h"
#include "game/core/Settings.h"
#include "game/core/records/BuildData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Tutorial.h"
#include "game/events/EventManager.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

FIELDS(PictureBook, ActiveScreen, picture, sign, pageMark, words, leftArrowButton, rightArrowButton, PageMarks)
CALLS(PictureBook, OnArrowButtonClick)
FIELDS(EventScreen, PictureBook, rankButton, urlButton)
CALLS(EventScreen, OnToggle, OnURLButtonClick, OnButtonClick, OnBackButtonClick)
FIELDS(GiftEventPanel, PictureBook)
CALLS(GiftEventPanel, OnOneDayCheck, OnURLButtonAction)

// --- Pages

void PictureBook::Open(List<EventPicture> all) {
    std::erase_if(all, [](auto& page) { return !page.HasContent(); });
    pages = std::move(all);
    if (pages.empty()) return UIScreenManager::Instance()->ForceHide(ScreenName());
    const int markCount = pages.Count() > 1 ? pages.Count() : 0;  // a single page needs no marks and arrows
    for (auto& part : {leftArrowButton, rightArrowButton, PageMarks}) part->SetActive(markCount > 0);
    for (int i = 0; i < markCount; i++) {
        Ref<Node> mark = pageMark->node->Copy(PageMarks);
        mark->name = "Page" + std::to_string(i + 1);
        mark->SetActive(true);
        marks.Add(mark->Get<Image>());
    }
    ShowPage();
}
void PictureBook::ShowPage() {
    pages[currentPage].Show(*picture, *words, &*sign);
    for (int i = 0; i < marks.Count(); i++)
        marks[i]->sprite = Sprites::Find("event", i == currentPage ? "select" : "unselect");
    OnPageTurned();
}
void PictureBook::OnArrowButtonClick(bool right) {
    SoundManager::PlayButtonTapSFX();
    currentPage = (currentPage + (right ? 1 : pages.Count() - 1)) % pages.Count();
    ShowPage();
}

// --- The news

constexpr int rankingPage = 1;  // the page of the news that is about the ranking

void EventScreen::Show() {
    PictureBook::Show();
    Open({EventPicture::Of("EventNews0"), EventPicture::Of("EventNews1")});
}
void EventScreen::OnPageTurned() {
    rankButton->SetActive(currentPage == rankingPage);
    urlButton->SetActive(currentPage && !GameSettings::Get("events.page").empty());
}
void EventScreen::OnURLButtonClick() {
    SoundManager::PlayButtonTapSFX();
    DynamicErrorScreen::OpenWebPage(GameSettings::Get("events.page"));
}
void EventScreen::OnButtonClick() {
    if (!GameInformation::TutorialDone()) return;
    OnBackButtonClick();
    PanelEntrances::Press("LeaderboardPanel");
}
void EventScreen::OnBackButtonClick() {
    SoundManager::PlayButtonTapSFX();
    OnBack();
}
void EventScreen::OnBack() {
    if (dontShowAgain && LobbyGenerator::instance) LobbyGenerator::instance->CallCloseMessage();
    UIScreenManager::Instance()->ForceHide(ScreenName());
}

// --- The banners of all events

void GiftEventPanel::Show() {
    PictureBook::Show();
    List<EventPicture> all;
    for (int event : EventManager::Instance().eventIDList) all.Add(EventPicture::Banner(event));
    Open(std::move(all));
    if (pages.empty()) return;
    constexpr int aboveOtherGreetings = 9;
    UIScreenManager::Instance()->RaisePopup(*this, aboveOtherGreetings);
    GameInformation::IsGiftCard = true;  // shown once each time a character enters play
}
static bool IsOfSurvey(const EventPicture& page) {
    auto& events = EventManager::Instance();
    for (int i = 0; i < events.eventIDList.Count(); i++)
        if (events.eventTypeList[i] == EventManager::Survey &&
            EventPicture::Banner(events.eventIDList[i]).name == page.name)
            return true;
    return false;
}

// What the guide asks fills her speech bubble; what she tells has a picture above it.
void GiftEventPanel::OnPageTurned() {
    constexpr float x = 160, middle = 50, belowPicture = -28;
    const bool asks = IsOfSurvey(pages[currentPage]);
    sign->node->SetActive(!asks);
    words->node->SetAnchoredPosition({x, asks ? middle : belowPicture});
    words->node->SetSize({words->node->Size().x, asks ? 270.f : 150.f});
    constexpr float whole = 330, aroundWords = 96;
    Ref<Node> bubble = picture->node->Find("Drawn/Bubble");
    bubble->SetSize({bubble->Size().x, asks ? std::min(whole, words->PreferredHeight() + aroundWords) : whole});
}
void GiftEventPanel::OnURLButtonAction() {
    if (BuildData::Instance().locate == BuildData::LocateType::Korea)
        DynamicErrorScreen::OpenWebPage(GameSettings::Get("events.gift"));
    else
        DynamicErrorScreen::Say("Coming soon.");
    OnBack();
}
void GiftEventPanel::OnBack() {
    SoundManager::PlayButtonTapSFX();
    if (OneDayHideCheck)
        Settings::SetText(GameInformation::CharacterPlayer ? "CheckTimeWoman" : "CheckTime",
                          DateTime::Now().ToString());
    PictureBook::OnBack();
}
