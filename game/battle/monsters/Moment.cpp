#include "game/battle/monsters/Moment.h"

#include "engine/core/Time.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/flow/guide/HandTutorialScreen.h"

using namespace GameInformation;

static bool IsFightHeld(const Ref<ForestGenerator>& stage) {
    const bool isOutsideFight = CurMap != "Battle";
    const bool isTimeStopped = Time::scale == 0 || (stage && stage->IsTimeStopped());
    const bool isCutSceneShown = stage && stage->petCutSceneCanvas && stage->petCutSceneCanvas->ChildCount();
    return isOutsideFight || isTimeStopped || isCutSceneShown || (stage && stage->IsWaitingToStart());
}

// Whether monsters leave a player alone who cannot defend himself now.
static bool IsPlayerSpared(const Ref<ForestGenerator>& stage, const Ref<ControllerScreen>& buttons) {
    const bool isFallen = buttons && buttons->isDying;
    const bool isGettingUp = stage && !stage->isDelayReviveDone;
    if (isFallen || isGettingUp) return true;
    return stage && HandTutorialScreen::WaitsForTapInScene();
}

static Moment ObserveMoment() {
    const bool isSolo = Here::IsSolo(), isOwnPlayerAlive = CurHp >= 1;
    const auto stage = GeneratorParent::forestGenerator;
    const auto player = PlayerControllerParent::GetController();
    const auto buttons = player ? player->controllerScreen : Ref<ControllerScreen>();

    Moment now;
    now.leads = Here::IsRoomMaster();  // this game decides what monsters do
    now.mode = &Mode::Now();
    now.still = IsFightHeld(stage);
    now.isAnyPlayerAlive = isSolo ? isOwnPlayerAlive : BattleField::SomePlayerAlive();
    now.isSoloPlayerSpared = isSolo && IsPlayerSpared(stage, buttons);
    now.isPlayerCasting = buttons && buttons->isUseSkill;
    if (player) now.depth = player->node->Parent()->Position().z;
    return now;
}

const Moment& Moment::Now() {
    static Moment now;
    static std::int64_t frame = -1, step = -1;
    if (frame != Time::frame || step != Time::fixedStepCount) now = ObserveMoment();
    frame = Time::frame;
    step = Time::fixedStepCount;
    return now;
}
