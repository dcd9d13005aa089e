// The end of a stage, and getting up again.
#include "game/battle/stage/ForestGenerator.h"

void ForestGenerator::Clear() {}
void ForestGenerator::ClearGame() {}
void ForestGenerator::GameOver() {}
void ForestGenerator::Revive() {}
Task ForestGenerator::StageRestart() { co_return; }
void ForestGenerator::OnReplayAction() {}
void ForestGenerator::OnClickReturnVillageAction(int type) {}
void ForestGenerator::OnClickReturnWorldMapAction() {}
void ForestGenerator::OnClickNextStageAction() {}
