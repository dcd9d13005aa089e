// The daily dungeon, as it is begun for stamina.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox::Daily {

int Stamina();
int MonsterLevel(int difficulty);
void BeginForStamina(Store& store, const Character& who, bool party = false);  // who has paid it

}  // namespace sandbox::Daily
