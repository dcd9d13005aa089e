// The frame loop. Programs and tests drive the same one.
#pragma once
#include <functional>

namespace engine::Loop {

// When in a frame the functions given to `On` run, in this order.
enum class Phase {
    Receive,   // input, answers, messages
    Move,      // each fixed step, after the fixed callbacks
    Triggers,  // each fixed step, after the moves
    Animate,   // clips and skeletons, after the tasks, before the late callbacks
    Draw,
    End,  // after the end-of-frame tasks
};
int On(Phase phase, std::function<void()> work);  // returns the number that Off takes
void Off(int hook);

void Step(double seconds = 1.0 / 60, bool drawn = true);  // runs one logic frame, and draws it if `drawn`
void Run(int frames);
// For a window: runs the logic frames that are due after so many seconds of real time, and draws only the last.
void Advance(double seconds);
// Runs frames until the condition holds; false if it does not within `maxSeconds` of game time.
bool RunUntil(const std::function<bool()>& condition, double maxSeconds = 60);
// Waits in real time also last this many frames for each second, as a busy machine runs frames more slowly.
constexpr int minFramesPerSecondOfWaiting = 300;
// Like RunUntil, but for an answer over the network: returns false after a minute of real time, if that had enough
// frames.
bool WaitForNetworkAnswer(
    const std::function<bool()>& condition, const std::function<void()>& runFrame = [] { Step(); });

// Without a clock, real time is the sum of the steps, so that each run of a test goes the same way. Programs set the
// machine's clock.
void SetClock(std::function<double()> secondsSinceStart);

void Quit();  // after this frame every component gets OnQuit
bool HasQuit();
void SetPaused(bool paused);  // when the app goes to the background or returns: components get OnPause
void Reset();                 // for tests: destroys everything, clocks at 0

}  // namespace engine::Loop
