// The frame loop. The game and its tests use the same one.
#pragma once
#include <functional>

namespace engine::Loop {

// The phases of a frame, in their order. `On` adds a function to one of them.
enum class Phase {
    Receive,   // input, answers and messages are handled
    Move,      // in each fixed step, after OnFixedStep
    Triggers,  // in each fixed step, after `Move`
    Animate,   // clips and skeletons move on; after the tasks, before OnLateFrame
    Draw,
    End,  // after the tasks that wait for the end of the frame
};
int On(Phase phase, std::function<void()> work);  // returns the number that Off takes
void Off(int hook);

void Step(double seconds = 1.0 / 60, bool drawn = true);  // runs one logic frame, and draws it if `drawn`
void Run(int frames);
// For a window: runs the logic frames that are due after so many seconds of real time, and draws only the last.
void Advance(double seconds);
// Runs frames until the condition holds; false if it does not within `maxSeconds` of game time.
bool RunUntil(const std::function<bool()>& condition, double maxSeconds = 60);
// WaitForNetworkAnswer gives up only after this many frames for each second of its limit, because a busy machine runs
// fewer frames in a second.
constexpr int minFramesPerSecondOfWaiting = 300;
// Like RunUntil, but for an answer over the network: returns false after a minute of real time, or later if too few
// frames have run by then.
bool WaitForNetworkAnswer(
    const std::function<bool()>& condition, const std::function<void()>& runFrame = [] { Step(); });

// Sets where real time comes from; the game passes the machine's clock. Without a clock, real time is the sum of the
// steps, so that each run of a test is the same.
void SetClock(std::function<double()> secondsSinceStart);

void Quit();  // after this frame every component gets OnQuit
bool HasQuit();
void SetPaused(bool paused);  // when the app goes to the background or returns: components get OnPause
void Reset();                 // for tests: destroys all objects and sets the clocks to 0

}  // namespace engine::Loop
