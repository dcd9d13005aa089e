#include "game/battle/stage/GeneratorParent.h"

#include "engine/ui/Controls.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Scenes.h"

FIELDS(GeneratorParent, Component, stageName, panelController, miniMap, autoPlayButtonOn, autoPlayButtonOff,
       DespairTowerFire, criticalHit, criticalHitCanvas, petCutSceneCanvas, StageNameLabel, chatBtn)

void GeneratorParent::OnDestroyed() { forestGenerator = {}; }

Ref<GeneratorParent> TestGeneratorParent::GetClass() {
    const std::string& scene = GameInformation::SceneName;
    if (scene == "Forest" || scene == "CooperativeForest" || scene == "ArenaField")
        return GeneratorParent::forestGenerator;
    return Scenes::Active() == "BossRaid" ? GeneratorParent::forestGenerator : nullptr;
}
