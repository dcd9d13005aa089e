// Shows the events' banners one after another, once each time a character enters play. One may be a survey.
#pragma once
#include "game/core/runtime/StateResets.h"
#include "game/items/ListScreen.h"

class EventBannerSlideScreen : public ListScreen {
public:
    Ref<Image> frontImage, sign;
    Ref<Text> words;
    Ref<Node> Buttons, ButtonObj, exitButton, todayToggle, surveyPanel;
    Ref<InputField> customText;

    static bool IsBannerHiddenToday(int bannerIndex);
    static int Next(int firstIndex);  // index of the next event whose banner is to be shown; -1: none
    bool InitWindow();                // shows the next banner; false: none is left, and the panel has closed
    void Show() override;
    void Redraw() override;
    void OnOneDayCheck(bool on) { OneDayHideCheck = on; }
    void OnCompleteSurvey();
    void OnBack() override;

private:
    static inline int curIndex = 0;  // the shown event's index in `eventIDList`
    static inline bool OneDayHideCheck = false;
    static inline std::string surveyStrData;  // answers that are still to be sent
    static inline const bool surveyResetRegistered = ResetOnCharacterChange(curIndex, surveyStrData);
    static Task CheckEvent();
    static Task CheckSurvey(std::string answers);
    void ShowBanner(int event, bool isSurvey);
    void SetButton(int event);
    int selectedSurveyId = -1, customAnswerKey = -1;
};
