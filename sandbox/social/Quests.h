// What of the day's missions, and of a character's achievements, can be taken now.
#pragma once
#include "sandbox/flow/Counters.h"

namespace sandbox {

bool HasMissionReward(Counters& counters);
bool HasAchievementReward(Counters& counters);

}  // namespace sandbox
