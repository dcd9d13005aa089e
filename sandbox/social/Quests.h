// Whether a reward of the daily missions or of the achievements can be claimed now.
#pragma once
#include "sandbox/flow/Counters.h"

namespace sandbox {

bool HasMissionReward(Counters& counters);
bool HasAchievementReward(Counters& counters);

}  // namespace sandbox
