#include "game/modes/mine/ProductionEffects.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/effects/HitEffectsTimer.h"
#include "game/battle/player/PlayerControllerLobby.h"
#include "game/modes/mine/ProductionManager.h"
#include "game/ui/UIScreenManager.h"

using Effects = ProductionEffects;

static constexpr struct {
    const char *effect, *motion;
} kinds[] = {{}, {"MineRock", "[Farming] rock effect"}, {"MineGrass", "[Grass] Idle"}, {"MineCut", "[Grass] cut"}};

static Ref<SkeletonAnimation> Play(Effects::EffectKinds kind, Vec3 at, float speed) {
    auto figure = HitEffectsTimer::Show(kinds[kind].effect, kinds[kind].motion, at);
    if (figure) figure->timeScale = speed;
    return figure;
}

static const bool shows = [] {
    PlayerControllerLobby::onMined = [](PlayerControllerLobby&, Vec3 at, float speed) {
        if (UIScreenManager::Instance()->HasPanelInFront()) return;
        if (!ProductionManager::Jungle()) return void(Play(Effects::MINE, at, speed));
        Play(Effects::JUNGLE_IDLE, at, speed);
        Play(Effects::JUNGLE_CUT, at, speed);
    };
    return true;
}();

static Ref<SkeletonAnimation> loopingEffects[std::size(kinds)];

void Effects::EffectStart(EffectKinds kind, bool loop, Vec3 at) {
    EffectStop(kind);
    if (kind == None || PlayerControllerLobby::g_bStopProceeding) return;
    auto figure = Play(kind, at, 1);
    if (!figure || !loop) return;
    figure->loop = true;
    figure->SetAnimationName("");  // ends the motion that plays only once
    figure->SetAnimationName(kinds[kind].motion);
    figure->node->Get<HitEffectsTimer>()->StopAllTasks();  // they would hide the effect after one motion
    loopingEffects[kind] = figure;
}
void Effects::EffectStop(EffectKinds kind) {
    if (loopingEffects[kind]) loopingEffects[kind]->node->SetActive(false);
    loopingEffects[kind] = {};
}
