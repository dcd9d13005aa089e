// The small switches over a fight: by itself, again and again, how fast.
#pragma once
#include <array>

#include "game/core/Game.h"
#include "game/core/runtime/PlayerSaveData.h"

class Forest_AutoPlay : public Component {
public:
    Ref<Node> autoPlayOnButton, autoPlayOffButton;  // the first is shown while it is off
    void OnFirstFrame() override;
    void AutoPlayOn() { Switch(true); }
    void AutoPlayOff() { Switch(false); }

private:
    void Switch(bool on);
};

class Forest_AutoRepeat : public Component {
public:
    Ref<Node> repeatOff, repeatOn;  // the second is shown while it is off
    void OnFrame() override;
    void OnRepeatOnButtonClick() { Switch(true); }
    void OnRepeatOffButtonClick() { Switch(false); }

private:
    void Switch(bool on);
};

class Forest_SetSpeed : public Component {
public:
    std::array<Ref<Image>, 3> Buttons;  // three times, two times, normal
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnSetSpeedButtonClick(int index);
    void SetButtonUI(SpeedType type);

private:
    SpeedType shown = SpeedType::NONE;
};
