// How strong the monsters of each stage are, how much experience a cleared stage brings, and how much each level needs.
#pragma once
#include <cstdint>

namespace sandbox {

struct Progress {
    static constexpr int stagesPerMap = 15, maps = 235, stages = stagesPerMap * maps, levels = 500;

    // Stages count from 0 through all maps. Every stage is a little harder; players see the level without its fraction.
    static double MonsterLevel(int stage);
    static std::int64_t ExperienceOf(int stage);            // what winning the stage brings
    static std::int64_t ExperienceForNextLevel(int level);  // needed from this level to the next
    static int Stamina(int stage);                          // what it costs to start the stage
};

}  // namespace sandbox
