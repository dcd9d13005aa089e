#include "game/battle/stage/ForestStageClear.h"

#include "engine/core/ClassInfo.h"

FIELDS(ForestStageClear, Component)

void ForestStageClear::OnReplayAction() {}
void ForestStageClear::OnClickReturnVillageAction(int type) {}
void ForestStageClear::OnClickReturnWorldMapAction() {}
void ForestStageClear::OnClickNextStageAction() {}
Task ForestStageClear::LoadingScreenDelay(GameInformation::EToScene target) { co_return; }
