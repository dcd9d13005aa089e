// A warning banner over the fight, and a function with which animation clips hide the banner of the stage's start.
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/ui/UIScreenManager.h"

class Forest_Warning : public Component {  // shows its banner until the animation is over
public:
    void WarningOn();

private:
    Task WarningTimer();
};
FIELDS(Forest_Warning, Component)

void Forest_Warning::WarningOn() {
    node->SetActive(true);
    StartTask(WarningTimer());
}
Task Forest_Warning::WarningTimer() {
    auto figure = node->Get<SkeletonAnimation>();
    figure->SetAnimationName("warning");
    co_await Seconds(figure->Duration("warning"));
    node->SetActive(false);
}

class AnimationEventHandler : public Component {  // called by clips on other objects
public:
    void ForceHideForestStart();
};
FIELDS(AnimationEventHandler, Component)
CALLS(AnimationEventHandler, ForceHideForestStart)

void AnimationEventHandler::ForceHideForestStart() { UIScreenManager::Instance()->ForceHide("ForestStartPanel"); }
