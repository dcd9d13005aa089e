// The core of an ordinary stage.
#include "engine/core/Time.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

class ForestGenerator_Forest : public ForestGenerator_Base {
public:
    using ForestGenerator_Base::ForestGenerator_Base;

    void Run() override {
        // The room's master tells the others of the victory and its time. If that call does not come within a second,
        // they end the stage by themselves.
        const bool isWon = monsterNeedTokill <= 0, hasOtherMaster = !Here::IsRoomMaster();
        if (!isWon) secondsUntilEndWithoutMaster = 1;
        if (isWon && hasOtherMaster) secondsUntilEndWithoutMaster -= Time::unscaledDelta;
        const bool awaitsMaster = isWon && hasOtherMaster && secondsUntilEndWithoutMaster > 0;
        if (awaitsMaster) {
            UpdatePlayerState();
            return;
        }
        ForestGenerator_Base::Run();
        // a second time in this frame: goals are measured on a clock that runs twice as fast
        if (driver.entranceComplete) UpdateEndTime();
    }

    void OnFightEnded(bool) override {
        const bool alone = PartyLink::partyState == PartyState::NONE;
        const bool storyFollows = alone && driver.hasStoryAfterClear && driver.hasStoryAfterClear();
        if (storyFollows) {
            driver.Reward();
            // this panel's button leads to the village, where the clear would be lost
            UIScreenManager::Instance()->ForceHide("GameOverPanel");
            driver.StartTask(Story());
        } else {
            driver.ShowResult();
        }
        SendStageClear();
    }

    void GameOver() override {
        if (driver.IsFightOver()) return;  // the fight was won meanwhile
        const bool hasMissedVictory = PartyLink::isDiePartyMember || PartyLink::notReachableStageClear;
        if (IsCharging)
            AdvanceFromPreviousStage();
        else if (!hasMissedVictory)  // else he has already been told that he wins nothing
            UIScreenManager::Instance()->Show("GameOverPanel");
        ForestGenerator_Base::GameOver();
    }

    void SlowMotionWhenDying() override { StartLastKillSlowMotion(.13f); }

private:
    float secondsUntilEndWithoutMaster = 1;

    void AdvanceFromPreviousStage() {  // for "Advance forward!", which goes on after a defeat
        driver.isIncreaseExp = true;   // the fight is over: this stage can no longer be won
        StageAvailable = std::max(StageAvailable - 1, 0);
        CoroutineHandler::Instance()->RunCoroutine(ForestGenerator::StageRestart());
    }

    static Task Story() {
        co_await Seconds(1.5);
        Scenes::Add("Story");
    }

    void SendStageClear() {
        auto ownCharacter = PlayerController::playerController();
        if (!ownCharacter || Here::IsSolo() || PartyLink::partyState == PartyState::NONE) return;
        if (Here::IsRoomMaster())
            Here::SendCall(*ownCharacter, "PartyStageClear", {StageAvailable, ToInt(driver.clearTime)},
                           RoomTarget::OthersBuffered);
        Here::SendCall(*ownCharacter, "PartyStageClearCheck", {monsterNeedTokill}, RoomTarget::OthersBuffered);
    }
};

static const bool here = Mode::Add({.type = ForestType::FOREST,
                                    .core = Mode::New<ForestGenerator_Forest>,
                                    .spawnerClass = "EnemySpawn_Forest",
                                    .repeats = true,
                                    .hasEndlessField = true,
                                    .restoresMonstersOnReconnect = true,
                                    .characterIdlesWhenWon = true});
