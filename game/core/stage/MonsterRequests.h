// Asks the server for the monsters of the stage that is about to open, and stores them in `monsterKinds` and
// `monsterCountsByWave`.
#pragma once
#include "game/core/Game.h"

// Throws if no monsters came, or some that cannot be read: then the stage must not be entered.
Task LoadSpawnMonsterDetails(int stage);
