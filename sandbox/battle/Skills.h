#pragma once

namespace sandbox {

bool OpensSkill(int levelBefore, int level);  // whether one can be learnt now that could not before

}  // namespace sandbox
