// Counts down before a fight begins; in a raid it also warns of the boss.
#pragma once
#include "game/ui/ActiveScreen.h"

class StartAnimationScreen : public ActiveScreen {
public:
    Ref<Text> start;
    static inline bool bIsBossSpawn = false;  // the raid's boss comes
    void Show() override;

private:
    Task StartAnimation_Normal();
    Task Warning_Animation();
    Task CountDown();
    void Close();
};
