// The clocks. One owner sets the scale at a time; it survives scene changes.
#pragma once
#include <cstdint>

namespace engine::Time {

inline float scale = 1;
inline float delta = 0, unscaledDelta = 0;  // of this frame; in a fixed step `delta` is that step's
inline constexpr float fixedDelta = 0.02f;  // scaled
inline double now = 0;                      // scaled seconds since the start
inline double sceneStartTime = 0;           // on the scaled clock
inline std::int64_t frame = 0;
inline std::int64_t fixedStepCount = 0;  // so far
inline bool inFixedStep = false;
inline constexpr int frameRate = 60;

double RealNow();         // seconds since the start, also through pauses and background
bool UsesMachineClock();  // whether that is the machine's clock, not the sum of the steps
inline float SecondsSinceSceneLoad() { return float(now - sceneStartTime); }

}  // namespace engine::Time
