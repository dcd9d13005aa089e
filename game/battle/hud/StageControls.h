// The small switches over a fight: auto play, auto repeat, and speed.
#pragma once
#include <array>

#include "game/core/Game.h"
#include "game/core/runtime/PlayerSaveData.h"

class Forest_AutoPlay : public Component {
public:
    Ref<Node> autoPlayOnButton, autoPlayOffButton;  // the first one is shown while auto play is off
    void OnFirstFrame() override;
    void AutoPlayOn() { Switch(true); }
    void AutoPlayOff() { Switch(false); }

private:
    void Switch(bool on);
};

class Forest_AutoRepeat : public Component {
public:
    Ref<Node> repeatOff, repeatOn;  // the second one is shown while auto repeat is off
    void OnFrame() override;
    void OnRepeatOnButtonClick() { Switch(true); }
    void OnRepeatOffButtonClick() { Switch(false); }

private:
    void Switch(bool on);
};

class Forest_SetSpeed : public Component {
public:
    std::array<Ref<Image>, 3> Buttons;  // x3, x2, x1
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnSetSpeedButtonClick(int index);
    void SetButtonUI(SpeedType type);

private:
    SpeedType shown = SpeedType::NONE;
};
