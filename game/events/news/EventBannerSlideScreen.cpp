#include "game/events/news/EventBannerSlideScreen.h"

#include "engine/data/Format.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/text/Localization.h"
#include "game/events/EventManager.h"
#include "game/events/EventPicture.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(EventBannerSlideScreen, ListScreen, frontImage, sign, words, Buttons, ButtonObj, exitButton, todayToggle,
       surveyPanel, customText)
CALLS(EventBannerSlideScreen, InitWindow, OnOneDayCheck, OnCompleteSurvey)

constexpr const char* panel = "EventBannerSlidePanel";
static auto& Events() { return EventManager::Instance(); }

// --- Banners

static std::string HiddenBannerKey(int place) {
    return Format("Event{0}Image", Events().eventIDList[place]) + (GameInformation::CharacterPlayer ? "W" : "M") +
           std::to_string(GameInformation::currentServerId);
}

bool EventBannerSlideScreen::IsBannerHiddenToday(int bannerIndex) {
    for (auto& hidden : PlayerSaveData::playerSaveData.EventPanelCheckDate) {
        if (hidden.name != HiddenBannerKey(bannerIndex)) continue;
        DateTime since;
        return DateTime::TryParse(hidden.date, since) && std::fabs((DateTime::Now() - since).TotalDays()) < 1;
    }
    return false;
}

void EventBannerSlideScreen::Show() {
    ListScreen::Show();
    GameInformation::IsGiftCard = true;
    OneDayHideCheck = false;
}

int EventBannerSlideScreen::Next(int firstIndex) {
    auto& events = Events();
    for (int i = firstIndex; i < events.eventIDList.Count(); i++) {
        bool isSurvey = events.eventTypeList[i] == EventManager::Survey;
        bool waits = isSurvey ? events.surveyAnswerList.Count() > 0 : !IsBannerHiddenToday(i);
        if (waits && EventPicture::Banner(events.eventIDList[i]).HasContent()) return i;
    }
    return -1;
}

bool EventBannerSlideScreen::InitWindow() {
    const int next = Next(curIndex);
    if (next < 0) {
        UIScreenManager::Instance()->ForceHide(panel);
        return false;
    }
    curIndex = next;
    const bool isSurvey = Events().eventTypeList[next] == EventManager::Survey;
    ShowBanner(Events().eventIDList[next], isSurvey);
    UIScreenManager::Redraw();
    return true;
}

void EventBannerSlideScreen::ShowBanner(int event, bool isSurvey) {
    exitButton->SetActive(!isSurvey);
    todayToggle->SetActive(!isSurvey);
    surveyPanel->SetActive(isSurvey);
    EventPicture::Banner(event).Show(*frontImage, *words, &*sign);
    if (!isSurvey) return SetButton(event);
    constexpr float aboveAnswers = 208;
    words->node->SetAnchoredPosition({0, aboveAnswers});
    words->node->SetSize({760, 70});
    sign->node->Parent()->SetActive(false);
}

void EventBannerSlideScreen::SetButton(int event) {
    auto found = Events().eventButtonList.find(event);
    if (found == Events().eventButtonList.end()) return;
    for (auto& area : found->second) {
        Ref<Node> link = ButtonObj->Copy(Buttons);
        link->SetAnchoredPosition({area.x, area.y});
        link->SetSize({area.width, area.height});
        link->Get<Button>()->onClick.Add([url = area.url] {
            SoundManager::PlayButtonTapSFX();
            DynamicErrorScreen::OpenWebPage(url);
        });
        link->SetActive(true);
    }
}

void EventBannerSlideScreen::OnBack() {
    SoundManager::PlayButtonTapSFX();
    if (OneDayHideCheck && curIndex < Events().eventIDList.Count()) {
        auto& hidden = PlayerSaveData::playerSaveData.EventPanelCheckDate;
        std::string now = DateTime::Now().ToString("yyyy/MM/dd HH:mm:ss"), key = HiddenBannerKey(curIndex);
        auto record = std::ranges::find(hidden, key, &EventCheckDate::name);
        if (record == hidden.end())
            hidden.Add({now, key});
        else
            record->date = now;
    }
    ListScreen::OnBack();
    CoroutineHandler::Instance()->RunCoroutine(CheckEvent());
}

// Removes the records of banners that no longer exist.
static void ForgetPastBanners() {
    auto& hidden = PlayerSaveData::playerSaveData.EventPanelCheckDate;
    std::erase_if(hidden, [](const EventCheckDate& record) {
        return std::ranges::none_of(Events().eventIDList, [&](int id) {
            return EventPicture::Banner(id).HasContent() && record.name.find(std::to_string(id)) != record.name.npos;
        });
    });
    PlayerSaveData::Save();
}

// Shows the next banner. After the last one, the survey's answers are sent.
Task EventBannerSlideScreen::CheckEvent() {
    constexpr float pause = .1f;
    co_await Seconds(pause);
    curIndex++;
    if (Next(curIndex) >= 0) {
        UIScreenManager::Instance()->Show(panel);
        UIScreenManager::Instance()->CallScreen(panel, "InitWindow");
        co_return;
    }
    std::string answers = surveyStrData;
    surveyStrData.clear();
    if (!answers.empty()) co_await CheckSurvey(answers);
    curIndex = 0;
    ForgetPastBanners();
}

// --- The survey

void EventBannerSlideScreen::Redraw() {
    struct Choice {
        int key;
        std::string text;
    };
    List<Choice> all;
    for (auto& [key, text] : Events().surveyAnswerList) {
        all.Add({key, text});
        if (text.empty()) customAnswerKey = key;  // the player writes this answer himself
    }
    rows->Show(all, [this](ListRow& row, const Choice& choice) {
        row.Say("Text", Localization::Localize(choice.text.empty() ? "Something else" : choice.text));
        row.Show("Mark", choice.key == selectedSurveyId);
        row.OnTap("", [this, key = choice.key] {
            SoundManager::PlayButtonTapSFX();
            selectedSurveyId = key;
            UIScreenManager::Redraw();
        });
    });
}

void EventBannerSlideScreen::OnCompleteSurvey() {
    constexpr int longest = 200;
    SoundManager::PlayButtonTapSFX();
    if (selectedSurveyId < 0) return void(DynamicErrorScreen::Say("Please select one of the items."));
    std::string typed;
    if (selectedSurveyId == customAnswerKey) {
        typed = ToCleanSingleLine(customText->text, longest);
        std::erase(typed, '@');  // "@" separates the answers in the request
        if (typed.empty()) return void(DynamicErrorScreen::Say("Please enter other reasons."));
    }
    surveyStrData += std::to_string(selectedSurveyId) + "@" + typed;
    OnBack();
}

Task EventBannerSlideScreen::CheckSurvey(std::string answers) {
    int before = GameInformation::PlayerGem();
    Answer answer =
        co_await Ask({.script = "Event/surveyCompleate", .root = "SurveyCompleate", .form = {{"data", answers}}});
    if (!answer) co_return;
    Events().surveyAnswerList.Clear();
    DynamicErrorScreen::Say(
        Format(Localization::Localize("Acquired {0} diamonds."), GameInformation::PlayerGem() - before));
}
