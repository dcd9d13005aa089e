// What is on, one banner after another, once a run; a survey among them asks for an answer.
#pragma once
#include "game/core/runtime/StateResets.h"
#include "game/items/ListScreen.h"

class EventBannerSlideScreen : public ListScreen {
public:
    Ref<Image> frontImage;
    Ref<Text> words;
    Ref<Node> Buttons, ButtonObj, exitButton, todayToggle, surveyPanel;
    Ref<InputField> customText;

    static bool IsHiddenToday(int bannerIndex);
    static int Next(int firstIndex);  // place of the next banner that is to be shown; -1: none
    bool InitWindow();                // shows it, or closes
    void Show() override;
    void Redraw() override;
    void OnOneDayCheck(bool on) { OneDayHideCheck = on; }
    void OnCompleteSurvey();
    void OnBack() override;

private:
    static inline int curIndex = 0;  // in the list of events
    static inline bool OneDayHideCheck = false;
    static inline std::string surveyStrData;  // all answers of this series
    static inline const bool surveyResetRegistered = ResetWithCharacter(curIndex, surveyStrData);
    static Task CheckEvent();
    static Task CheckSurvey(std::string answers);
    void SetButton(int event);
    int selectedSurveyId = -1, customAnswerKey = -1;
};
