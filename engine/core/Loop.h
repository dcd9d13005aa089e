// The frame loop. Programs and tests drive the same one.
#pragma once
#include <functional>

namespace engine::Loop {

// Where a part of the engine hooks itself in, in the order of one frame.
enum class Phase {
    Receive,   // input, answers, messages
    Move,      // each fixed step, after the fixed callbacks
    Triggers,  // each fixed step, after the moves
    Animate,   // clips and skeletons, after the tasks
    Draw,
    End,  // after the end-of-frame tasks
};
int On(Phase phase, std::function<void()> work);  // returns a number for Off
void Off(int hook);

void Step(double seconds = 1.0 / 60, bool drawn = true);  // one logic frame
void Run(int frames);
// What a window does with the time that has passed: as many whole logic frames as are due, the last of which is drawn.
void Advance(double seconds);
// Until it holds; false after `limit` seconds of game time.
bool RunUntil(const std::function<bool()>& condition, double maxSeconds = 60);
// The same for what comes over a network: false only after a minute on the wall, and only if much was done in it.
constexpr int minWaitFramesPerSecond = 300;  // for each second of such a wait: a busy machine takes longer for them
bool WaitForNetwork(
    const std::function<bool()>& condition, const std::function<void()>& runFrame = [] { Step(); });

// By default the real clock is the sum of the steps, so that runs repeat; programs set the machine's.
void SetClock(std::function<double()> secondsSinceStart);

void Quit();  // takes effect after the frame: every object gets OnQuit
bool HasQuit();
void SetPaused(bool paused);  // background: objects get OnPause
void Reset();                 // for tests: destroys everything, clocks at 0

}  // namespace engine::Loop
