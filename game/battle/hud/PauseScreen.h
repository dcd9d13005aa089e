// The pause menu: go on with the stage, or back to the village. Time stops only if the player is alone in the stage.
#pragma once
#include "game/ui/ActiveScreen.h"

class PauseScreen : public ActiveScreen {
public:
    Ref<Node> Notice;  // asks whether to leave
    Ref<Text> Title, NoticeText;

    void Show() override;
    void OnBack() override {
        if (Notice->IsActiveIgnoringParents())
            OnNoticeNoClick();
        else
            OnResumeClick();
    }
    void OnResumeClick();
    void OnBackToVillageClick();
    void OnNoticeYesClick();
    void OnNoticeNoClick();
};
