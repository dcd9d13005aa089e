#include "game/battle/effects/HitEffectsTimer.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/rules/Pool.h"

FIELDS(HitEffectsTimer, Component)

Ref<SkeletonAnimation> HitEffectsTimer::Show(const std::string& name, const std::string& motion, Vec3 at) {
    Ref<Node> effect = Pool::Take(name);
    auto figure = effect->Get<SkeletonAnimation>();
    if (figure->skeleton.empty()) figure->skeleton = name;  // a copy of the general template has no skeleton yet
    effect->SetPosition(at);
    effect->SetActive(true);
    figure->flipX = false;
    figure->loop = false;
    figure->SetAnimationName("");  // so that the same motion begins anew
    figure->SetAnimationName(motion);
    effect->GetOrAdd<HitEffectsTimer>()->BounceSmokeAnim(motion);
    return figure;
}

void HitEffectsTimer::BounceSmokeAnim(const std::string& animName) {
    constexpr bool alsoInactive = true;
    ScheduleHiding(node->GetInChildren<SkeletonAnimation>(alsoInactive)->Duration(animName));
}
void HitEffectsTimer::ScheduleHiding(float seconds) {
    StopAllTasks();
    StartTask(WaitAndHide(seconds));
}
Task HitEffectsTimer::WaitAndHide(float seconds) {
    co_await Seconds(seconds);
    node->SetActive(false);
}
