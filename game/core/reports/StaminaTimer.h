// Stamina grows with time: the game counts the seconds, the server the points.
#pragma once
#include "game/core/Game.h"

class StaminaTimer : public Component {
public:
    static void Restart();  // for the character that enters play, once its data is there

    void Init();  // has the server settle what has passed since the last time

    void OnCreated() override;
    void OnFirstFrame() override { Init(); }
    void OnPause(bool paused) override;
    void OnFrame() override;

private:
    void UpdateStaminaTimer();
    void UpdateChatCooldown();
    float chat_repPoints_timer = 0;
};

class StaminaTimerDisplay : public Component {  // the time to the next point, while there is one to come
public:
    Ref<Text> displayTimer;
    void ShowTimer();
    void OnFrame() override;
};
