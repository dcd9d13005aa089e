// Two buttons of the character selection that are more than a picture.
#pragma once
#include "engine/core/Component.h"
#include "game/core/Game.h"

// The delete button's plant: it opens and closes its mouth by itself, and at each press.
class DeleteIconClick : public Component {
public:
    static constexpr const char *PLANT_STATE_OPEN = "open Mouth", *PLANT_STATE_CLOSE = "Close mouth";
    Ref<SkeletonAnimation> DeleteIconSkelAnimation;
    std::string plantState = PLANT_STATE_CLOSE;
    float timeToIdle = 5;    // how long it stays open, and as a press has left it
    float timeToOpen = 5;    // how long it stays closed
    double currentTime = 0;  // of the next change

    void OnDeleteButtonClick();
    void ResetTime();
    void TriggerOpenAnim() { Play(PLANT_STATE_OPEN); }
    void TriggerCloseAnim() { Play(PLANT_STATE_CLOSE); }
    void OnFirstFrame() override { ResetTime(); }
    void OnFrame() override;

private:
    void Play(const char* state);
};

// Shows one of two things, and the other after a press.
class Character_StatusButton : public Component {
public:
    Ref<Node> slotOff, slotOn;
    void StatusAction();
};
