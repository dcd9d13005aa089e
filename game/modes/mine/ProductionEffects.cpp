// Chips fly and grass falls where a tool meets the ground, whoever holds it. An open panel hides them.
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/effects/HitEffectsTimer.h"
#include "game/battle/player/PlayerControllerLobby.h"
#include "game/modes/mine/ProductionManager.h"
#include "game/ui/UIScreenManager.h"

static void Play(const char* effect, const char* motion, Vec3 at, float speed) {
    if (auto figure = HitEffectsTimer::Show(effect, motion, at)) figure->timeScale = speed;
}

static const bool shows = [] {
    PlayerControllerLobby::onMined = [](PlayerControllerLobby&, Vec3 at, float speed) {
        if (UIScreenManager::Instance()->GetActiveScreenList().Count() > 1) return;
        if (!ProductionManager::Jungle()) return Play("MineRock", "[Farming] rock effect", at, speed);
        Play("MineGrass", "[Grass] Idle", at, speed);
        Play("MineCut", "[Grass] cut", at, speed);
    };
    return true;
}();
