// The terms of use, which a player accepts once on each phone.
#pragma once
#include "engine/core/Component.h"
#include "game/core/Game.h"

class Agreement : public Component {
public:
    Ref<ScrollView> scrollView;
    Ref<Text> terms, AgreementLabel, PushLabel, Warning;
    Ref<Toggle> m_Login_Toggle, m_PushMsg_Toggle;

    void OnUpButtonClick() { Scroll(-1); }
    void OnDownButtonClick() { Scroll(1); }
    void OnCheckBoxButtonClick();
    void OnPushMessageToggleChange();
    void OnAcceptButtonClick();
    void OnEnabled() override;
    void OnFirstFrame() override;

private:
    void Scroll(int steps);
    float maxScrollDown = 0;
};
