#pragma once

namespace sandbox {

// whether a skill can be learnt at `level` that could not be learnt before
bool UnlocksSkill(int levelBefore, int level);

}  // namespace sandbox
