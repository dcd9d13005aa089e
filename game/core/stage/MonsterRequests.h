// Asks the server for the monsters of the stage that is about to open, and stores them in `monsterKinds` and
// `monsterCountsByWave`.
#pragma once
#include "game/core/Game.h"

// Throws if the server sends no monsters, or monsters that cannot be read. The stage must not be entered then.
Task LoadSpawnMonsterDetails(int stage);
