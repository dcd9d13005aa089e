#pragma once

namespace sandbox {

// Returns whether a character of this level can learn a skill that it could not learn at `levelBefore`.
bool UnlocksSkill(int levelBefore, int level);

}  // namespace sandbox
