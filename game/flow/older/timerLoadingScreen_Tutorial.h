// The loading scene for a character on its first steps: its runner shows what is really done, not the time that passes.
#pragma once
#include "game/core/Game.h"

class timerLoadingScreen;

class timerLoadingScreen_Tutorial : public Component {
public:
    void Init(timerLoadingScreen& screen);
    void OnFrame() override;

private:
    Task EnterPlay();
    void Show(float part);

    Ref<timerLoadingScreen> m_pTimerLoadingScreen;
    float loadingG = 0;
};
