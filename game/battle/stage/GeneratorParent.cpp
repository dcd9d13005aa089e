#include "game/battle/stage/GeneratorParent.h"

#include "engine/ui/Controls.h"
#include "game/battle/stage/ForestGenerator.h"

FIELDS(GeneratorParent, Component, stageName, panelController, miniMap, autoPlayButtonOn, autoPlayButtonOff,
       DespairTowerFire, criticalHit, criticalHitCanvas, petCutSceneCanvas, StageNameLabel, chatBtn)

void GeneratorParent::OnDestroyed() { forestGenerator = {}; }

Ref<GeneratorParent> TestGeneratorParent::GetClass() { return GeneratorParent::forestGenerator; }
