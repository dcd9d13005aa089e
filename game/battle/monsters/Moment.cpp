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

static Moment Look() {
    const bool alone = Here::IsSolo();
    const auto stage = GeneratorParent::forestGenerator;
    const auto player = PlayerControllerParent::GetController();
    const auto buttons = player ? player->controllerScreen : Ref<ControllerScreen>();
    const bool isCutSceneShown = stage && stage->petCutSceneCanvas && stage->petCutSceneCanvas->ChildCount();
    const bool isStageHeld = stage && (stage->IsWaitingToStart() || stage->IsTimeStopped() || isCutSceneShown);
    const bool isRevivalOver = !stage || stage->isDelayReviveDone;
    const bool isFallen = buttons && buttons->isDying;

    Moment now;
    now.leads = Here::IsRoomMaster();
    now.mode = &Mode::Now();
    now.still = CurMap != "Battle" || Time::scale == 0 || isStageHeld;
    now.isAnyPlayerAlive = alone ? CurHp >= 1 : BattleField::SomePlayerAlive();
    now.isSoloPlayerSpared =
        alone && (isFallen || !isRevivalOver || (stage && HandTutorialScreen::WaitsForTapInScene()));
    now.isPlayerCasting = buttons && buttons->isUseSkill;
    if (player) now.depth = player->node->Parent()->Position().z;
    return now;
}

const Moment& Moment::Now() {
    static Moment now;
    static std::int64_t frame = -1, step = -1;
    if (frame != Time::frame || step != Time::fixedStepCount) now = Look();
    frame = Time::frame;
    step = Time::fixedStepCount;
    return now;
}
