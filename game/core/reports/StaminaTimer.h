// Stamina grows with time: the game counts the seconds, the server the points.
#pragma once
#include "game/core/Game.h"

class StaminaTimer : public Component {
public:
    static void Restart();  // called when the data of the character in play have been loaded

    void Init();  // asks the server for the stamina gained since it last counted

    void OnCreated() override;
    void OnFirstFrame() override { Init(); }
    void OnFrame() override;

private:
    void UpdateStaminaTimer();
    Task AskForPoint();
    void UpdateChatCooldown();
    float chat_repPoints_timer = 0;
    TaskHandle askingForPoint;
    double countedUntil = 0;  // in real seconds since the start
};

class StaminaTimerDisplay : public Component {  // shows the time to the next point; empty when stamina is full
public:
    Ref<Text> displayTimer;
    void ShowTimer();
    void OnFrame() override;
};
