// How strong the monsters of each stage are, what a clear brings, and what each level needs.
#pragma once
#include <cstdint>

namespace sandbox {

struct Progress {
    static constexpr int stagesPerMap = 15, maps = 235, stages = stagesPerMap * maps, levels = 500;

    // Stages count from 0 through all maps. Every stage is a little harder; players see the level without its fraction.
    static double MonsterLevel(int stage);
    static std::int64_t Won(int stage);                     // the experience that a clear brings
    static std::int64_t ExperienceForNextLevel(int level);  // needed from this level to the next
    static int Stamina(int stage);                          // the stamina that a start costs
};

}  // namespace sandbox
