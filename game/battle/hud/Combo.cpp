// Blows that follow each other, and critical ones.
#include "game/battle/hud/ComboScreen.h"

#include "engine/ui/Graphics.h"
#include "game/battle/stage/ForestGenerator.h"

FIELDS(ComboScreen, ActiveScreen, comboBackground, combo)

void ForestGenerator::CountHit() {}
void ForestGenerator::TotalAttackCombo() {}
void ForestGenerator::UpdateAttackCombo() {}
void ForestGenerator::CriticalAnimation() {}
