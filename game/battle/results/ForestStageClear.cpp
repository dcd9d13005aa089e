#include "game/battle/results/ForestStageClear.h"

#include "game/battle/stage/LeaveStage.h"
#include "game/core/records/PartyState.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Display.h"
#include "game/core/state/Stage.h"
#include "game/flow/Ways.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(ForestStageClear, Component)

static bool IsLeaving() { return UIScreenManager::Instance()->IsVisible("LoadingWindowPanel2"); }
static void Advance() { StageAvailable = std::min(StageAvailable + 1, GameManager::MAX_STAGENUM - 1); }

void ForestStageClear::OnReplayAction() {
    if (IsLeaving()) return;
    Ways::To("WorldMap");
    auto& bags = InventoryDataHandler::Instance();  // they hold something new, so they will be loaded again
    bags.firstLoadWeapon = bags.firstLoadArmor = bags.firstLoadArmorCostume = false;
}

void ForestStageClear::OnClickReturnVillageAction(int type) {
    constexpr int withoutStage = 0, noStage = -1;
    if (PartyLink::partyState == PartyState::MASTER && PartyLink::EmitGoWorldMap)
        return PartyLink::EmitGoWorldMap(type == withoutStage ? noStage : StageAvailable);
    if (IsLeaving() || type != withoutStage || PartyLink::partyState != PartyState::NONE) return;
    LeaveStage::StopAutoRepeat();
    Ways::To("Lobby");
}

void ForestStageClear::OnClickReturnWorldMapAction() {
    if (IsLeaving()) return;
    LeaveStage::StopAutoRepeat();
    Advance();
    Ways::To("WorldMap");
}

void ForestStageClear::OnClickNextStageAction() {
    if (IsLeaving()) return;
    Advance();
    BattleLoading = true;
    Ways::To("WorldMap");
}
