// What of the day's missions, and of a character's achievements, can be taken now.
#pragma once
#include "sandbox/flow/Counters.h"

namespace sandbox {

bool MissionWaits(Counters& counters);
bool AchievementWaits(Counters& counters);

}  // namespace sandbox
