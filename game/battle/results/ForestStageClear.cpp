#include "game/battle/results/ForestStageClear.h"

#include "engine/net/rooms/RoomClient.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/records/PartyState.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Display.h"
#include "game/core/state/Stage.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(ForestStageClear, Component)

static bool IsLeaving() { return UIScreenManager::Instance()->IsVisible("LoadingWindowPanel2"); }
static void Advance() { StageAvailable = std::min(StageAvailable + 1, GameManager::MAX_STAGENUM - 1); }

void ForestStageClear::OnReplayAction() {
    if (IsLeaving()) return;
    SetToForest(true);
    StartTask(LoadingScreenDelay());
    auto& bags = InventoryDataHandler::Instance();
    bags.firstLoadWeapon = bags.firstLoadArmor = bags.firstLoadArmorCostume = false;
}

void ForestStageClear::OnClickReturnVillageAction(int type) {
    if (PartyLink::partyState == PartyState::MASTER && PartyLink::EmitGoWorldMap)
        return PartyLink::EmitGoWorldMap(type == 0 ? -1 : StageAvailable);
    if (IsLeaving() || type != 0 || PartyLink::partyState != PartyState::NONE) return;
    LeaveStage::EndRun();
    BeforePlayedWorldMapNumber = 0;
    StartTask(LoadingScreenDelay(EToScene::LOBBY));
}

void ForestStageClear::OnClickReturnWorldMapAction() {
    if (IsLeaving()) return;
    LeaveStage::EndRun();
    BeforePlayedWorldMapNumber = 0;
    Advance();
    StartTask(LoadingScreenDelay());
}

void ForestStageClear::OnClickNextStageAction() {
    if (IsLeaving()) return;
    Advance();
    SetToForest(true);
    BattleLoading = true;
    StartTask(LoadingScreenDelay());
}

Task ForestStageClear::LoadingScreenDelay(EToScene target) {
    Entry = EntryImpossible = WaitEntry = false;
    if (RoomClient::Game().GetRoom()) RoomClient::Game().Leave();
    co_await RealSeconds(.01);
    ChangeToScene(target);
    Scenes::Load("LoadingScreen");
}
