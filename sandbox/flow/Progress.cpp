#include "sandbox/flow/Progress.h"

#include <algorithm>
#include <cmath>

namespace sandbox {

double Progress::MonsterLevel(int stage) { return 1 + 3.3 * std::pow(double(stage) / stagesPerMap, .64); }

std::int64_t Progress::ExperienceOf(int stage) { return std::llround(10 * std::pow(1.2, MonsterLevel(stage))); }

std::int64_t Progress::ExperienceForNextLevel(int level) {
    constexpr double most = 9e18;  // fits into 64 bits
    if (level < 1) return 0;
    return std::int64_t(std::min(most, 10 * std::pow(1.2, level) * (1 + 2.6 * std::pow(level - 1, .6))));
}

int Progress::Stamina(int stage) { return std::min(stage / stagesPerMap + 1, 3); }

}  // namespace sandbox
