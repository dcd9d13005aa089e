#include "game/battle/stage/ForestGenerator.h"

#include "engine/ui/Controls.h"
#include "game/battle/stage/ForestStageClear.h"

FIELDS(ForestGenerator, GeneratorParent, objLoadingScreen, Controllerjoystick, bossRaidHP, bossBuffIcon, timeAttack,
       BossRaidListText, limitedAreas)

void ForestGenerator::OnCreated() { forestGenerator = this; }
void ForestGenerator::OnFirstFrame() {}
void ForestGenerator::OnFrame() {}
void ForestGenerator::OnDestroyed() { GeneratorParent::OnDestroyed(); }
void ForestGenerator::OnQuit() {}

void ForestGenerator_Base::Init() {}
void ForestGenerator_Base::Run() {}
void ForestGenerator_Base::UpdateEndTime() {}
void ForestGenerator_Base::GameOver() {}
void ForestGenerator_Base::SlowMotionWhenDying() {}
Task ForestGenerator_Base::MonsterDying(float timeAnim, Ref<Node> monster) { co_return; }
