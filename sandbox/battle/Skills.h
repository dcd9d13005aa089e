#pragma once

namespace sandbox {

bool UnlocksSkill(int levelBefore, int level);  // whether one can be learnt now that could not before

}  // namespace sandbox
