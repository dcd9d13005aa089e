// The gift for a day of attendance.
#pragma once
#include "sandbox/GameServer.h"

namespace sandbox {

// Gives the player the gift for this day of attendance. Things that have no room in his bags come by letter.
void GiveDailyGift(ScriptCall& call, int day);

}  // namespace sandbox
