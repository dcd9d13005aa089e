// The gift for a day of attendance.
#pragma once
#include "sandbox/GameServer.h"

namespace sandbox {

void GiveDailyGift(ScriptCall& call, int day);  // what finds no room comes by letter

}  // namespace sandbox
