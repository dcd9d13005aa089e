// On with the stage, which stands still for who is alone there, or home.
#pragma once
#include "game/ui/ActiveScreen.h"

class PauseScreen : public ActiveScreen {
public:
    Ref<Node> Notice;  // asks whether to leave
    Ref<Text> Title, NoticeText;

    void Show() override;
    void OnBack() override { Notice->ActiveSelf() ? OnNoticeNoClick() : OnResumeClick(); }
    void OnResumeClick();
    void OnBackToVillageClick();
    void OnNoticeYesClick();
    void OnNoticeNoClick();
};
