// A warning over the fight, and the end of the start's banner for clips on other objects.
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/ui/UIScreenManager.h"

class Forest_Warning : public Component {  // a banner for as long as its figure takes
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

class AnimationEventHandler : public Component {  // for clips on other objects
public:
    void ForceHideForestStart();
};
FIELDS(AnimationEventHandler, Component)
CALLS(AnimationEventHandler, ForceHideForestStart)

void AnimationEventHandler::ForceHideForestStart() { UIScreenManager::Instance()->ForceHide("ForestStartPanel"); }
