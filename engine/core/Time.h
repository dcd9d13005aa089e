// The game's clocks. A new scene keeps `scale`, so the code that changes it must also set it back.
#pragma once
#include <cstdint>

namespace engine::Time {

inline float scale = 1;
inline float delta = 0, unscaledDelta = 0;  // seconds of this frame; in a fixed step `delta` is `fixedStepSeconds`
inline constexpr float fixedStepSeconds = 0.02f;  // scaled seconds of a fixed step
inline double now = 0;                            // scaled seconds since the start
inline double sceneStartTime = 0;                 // on the scaled clock
inline std::int64_t frame = 0;
inline std::int64_t fixedStepCount = 0;  // since the program started
inline bool isInFixedStep = false;
inline constexpr int frameRate = 60;

double RealSecondsSinceStart();  // seconds since the start, not scaled; also counts during pauses and in the background
bool UsesSystemClock();          // whether real time is read from the machine's clock, not the sum of the steps
inline float SecondsSinceSceneLoad() { return float(now - sceneStartTime); }

}  // namespace engine::Time
