// Counts down before a fight begins. If the fight is already running, it warns of the boss.
#pragma once
#include "game/ui/ActiveScreen.h"

class StartAnimationScreen : public ActiveScreen {
public:
    Ref<Text> start;
    void Show() override;

private:
    Task StartAnimation_Normal();
    Task Warning_Animation();
    Task CountDown();
    void Close();
};
