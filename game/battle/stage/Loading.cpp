// Behind the loading screen.
#include "game/battle/stage/ForestGenerator.h"

Task ForestGenerator::LoadingScreen() { co_return; }
void ForestGenerator::EntranceComplete() { entranceComplete = true; }
void ForestGenerator::ResetObject() {}
void ForestGenerator::PlaySound() {}
