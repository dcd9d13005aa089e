// Small games for future events: a ring of lamps, a wheel and a ladder. They give no prizes yet.
#pragma once
#include "engine/ui/Controls.h"
#include "game/core/Game.h"

class RulletGame : public Component {  // a light runs six times around a ring of lamps
public:
    Ref<Node> RulletSlotList;  // in each slot: its lamp, and a holder with its picture
    List<Ref<Button>> buttonGroup;

    void OnFirstFrame() override;
    void RulletStart() { StartTask(RulletSpeedAcceleration()); }

private:
    Task RulletSpeedAcceleration();
    void buttonSetup(bool bButton);
};

class EventRoulette : public Component {  // a wheel that turns at full speed for a second, then brakes
public:
    Ref<Node> wheel;
    Ref<Button> rollingButton;
    float initSpeed = 720, brakeSpeed = 240;  // degrees a second; how much of that it loses each second

    void Roll();
    void OnFrame() override;

private:
    float currentTime = 0, currentSpeed = 0;
    bool rolling = false;
};

class LadderRidingView : public Component {  // upright lines, joined by rungs at random places
public:
    static constexpr int nAxisX = 5, nAxisY = 5;
    Ref<Text> DescriptionText, CautionText;
    Ref<Node> Select_Tab_Group, Reword_Tab_Group, Col_Parent, Col_Line;
    bool arLadder[nAxisX][nAxisY] = {};

    void OnFirstFrame() override;
    void SetColLine();
};
