// Counts down before a fight begins; in a raid it also warns of the boss.
#pragma once
#include "game/ui/ActiveScreen.h"

class StartAnimationScreen : public ActiveScreen {
public:
    Ref<Text> start;
    static inline bool bIsBossSpawn = false;         // the raid's boss comes
    static inline std::function<void()> raidBegins;  // what its driver does then
    void Show() override;

private:
    Task StartAnimation_Normal();
    Task StartAnimation_BossRaid();
    Task Warning_Animation();
    Task CountDown();
    void Close();
};
