// Who waits in the stage that is about to open: `monsterKinds` and `monsterCountsByWave`, as the server tells them.
#pragma once
#include "game/core/Game.h"

// Fails if no monsters came, or some that cannot be read: then the stage must not be entered.
Task LoadSpawnMonsterDetails(int stage);
