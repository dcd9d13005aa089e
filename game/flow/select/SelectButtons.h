// The plant on the delete button, and a button that switches between two nodes.
#pragma once
#include "engine/core/Component.h"
#include "game/core/Game.h"

// The delete button's plant: it opens and closes its mouth by itself, and at each press.
class DeleteIconClick : public Component {
public:
    static constexpr const char *PLANT_STATE_OPEN = "open Mouth", *PLANT_STATE_CLOSE = "Close mouth";
    Ref<SkeletonAnimation> DeleteIconSkelAnimation;
    std::string plantState = PLANT_STATE_CLOSE;
    float timeToIdle = 5;    // seconds that it stays open, or stays unchanged after a press
    float timeToOpen = 5;    // seconds that it stays closed
    double currentTime = 0;  // Time::now of the next change

    void OnDeleteButtonClick();
    void ResetTime();
    void TriggerOpenAnim() { Play(PLANT_STATE_OPEN); }
    void TriggerCloseAnim() { Play(PLANT_STATE_CLOSE); }
    void OnFirstFrame() override { ResetTime(); }
    void OnFrame() override;

private:
    void Play(const char* state);
};

// Shows one of two nodes, and the other one after a press.
class Character_StatusButton : public Component {
public:
    Ref<Node> slotOff, slotOn;
    void StatusAction();
};
