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
    Moment now;
    now.leads = Here::IsRoomMaster();
    now.mode = &Mode::Now();
    bool alone = Here::IsSolo();
    now.still = CurMap != "Battle" || Time::scale == 0;
    now.isAnyPlayerAlive = alone ? CurHp >= 1 : BattleField::SomePlayerAlive();
    if (auto stage = GeneratorParent::forestGenerator) {
        now.still |= stage->IsWaitingToStart() || stage->IsTimeStopped() ||
                     (stage->petCutSceneCanvas && stage->petCutSceneCanvas->ChildCount());
        now.isSoloPlayerDown = alone && (!stage->isDelayReviveDone || HandTutorialScreen::WaitsForTapInScene());
    }
    if (auto player = PlayerControllerParent::GetController()) {
        now.depth = player->node->Parent()->Position().z;
        if (auto buttons = player->controllerScreen) {
            now.isPlayerCasting = buttons->isUseSkill;
            now.isSoloPlayerDown |= alone && buttons->isDying;
        }
    }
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
