#include "engine/core/Loop.h"

#include <chrono>
#include <thread>

#include "engine/core/Task.h"
#include "engine/core/Time.h"
#include "engine/core/Updates.h"

namespace engine {

namespace {
struct State {
    struct Hook {
        int id;
        std::function<void()> work;
    };
    std::array<std::vector<Hook>, 6> hooks;
    int lastHookId = 0;
    std::function<double()> clock;
    double realSeconds = 0, secondsSinceFixedStep = 0, secondsSinceFrame = 0;
    bool quitRequested = false, hasQuit = false;
};
State& LoopState() {
    static auto& state = *new State;
    return state;
}

void RunHooks(Loop::Phase phase) {
    auto& hooks = LoopState().hooks[std::size_t(phase)];
    for (std::size_t i = 0; i < hooks.size(); i++) Guard("frame", hooks[i].work);
}

void RunFixedStep() {
    Updates::RunFirstFrameCallbacks();
    float frameDelta = Time::delta;
    Time::delta = Time::fixedStepSeconds;
    Time::isInFixedStep = true;
    Time::fixedStepCount++;
    Updates::Run(Updates::Fixed);
    RunHooks(Loop::Phase::Move);
    RunHooks(Loop::Phase::Triggers);
    Tasks::RunFixedStepTasks();
    Time::isInFixedStep = false;
    Time::delta = frameDelta;
}

void AdvanceGameTime(double seconds) {
    Time::delta = float(seconds * Time::scale);
    Time::now += seconds * Time::scale;
    LoopState().secondsSinceFixedStep += seconds * Time::scale;
}

void RunDueFixedSteps() {
    constexpr double fixedStep = 0.02, roundingError = 1e-9;
    double& seconds = LoopState().secondsSinceFixedStep;
    while (seconds >= fixedStep - roundingError) {
        RunFixedStep();
        seconds -= fixedStep;
    }
}

void FinishQuitting() {
    Updates::ForEachComponent([](Component& component) { component.OnQuit(); });
    LoopState().hasQuit = true;
    RunHooks(Loop::Phase::End);  // once more, to save and send what OnQuit has changed
}
}  // namespace

double Time::RealSecondsSinceStart() { return LoopState().clock ? LoopState().clock() : LoopState().realSeconds; }
bool Time::UsesSystemClock() { return bool(LoopState().clock); }

int Loop::On(Phase phase, std::function<void()> work) {
    int id = ++LoopState().lastHookId;
    LoopState().hooks[std::size_t(phase)].push_back({id, std::move(work)});
    return id;
}
void Loop::Off(int id) {
    for (auto& hooks : LoopState().hooks) std::erase_if(hooks, [id](auto& hook) { return hook.id == id; });
}
void Loop::SetClock(std::function<double()> clock) { LoopState().clock = std::move(clock); }
void Loop::Quit() { LoopState().quitRequested = true; }
bool Loop::HasQuit() { return LoopState().hasQuit; }

void Loop::Step(double seconds, bool drawn) {
    LoopState().realSeconds += seconds;
    Time::frame++;
    Time::unscaledDelta = float(seconds);
    RunHooks(Phase::Receive);
    AdvanceGameTime(seconds);  // only now, as a received message can change the time's scale
    RunDueFixedSteps();
    Updates::RunFirstFrameCallbacks();
    Updates::Run(Updates::Frame);
    Tasks::RunDueTasks();
    Updates::RunDelayedCalls();
    RunHooks(Phase::Animate);
    Updates::Run(Updates::Late);
    if (drawn) RunHooks(Phase::Draw);
    Tasks::RunFrameEndTasks();
    RunHooks(Phase::End);
    Updates::DestroyQueuedObjects();
    Scenes::Change();
    Tasks::ReportFailures();
    const bool mustQuit = LoopState().quitRequested && !LoopState().hasQuit;
    LoopState().quitRequested = false;
    if (mustQuit) FinishQuitting();
}

void Loop::Advance(double seconds) {
    // A logic frame may run up to 4 ms early, since the time between a display's pictures is never quite even.
    constexpr double frame = 1.0 / Time::frameRate, early = .004, maxMissedFrames = 6;
    double& due = LoopState().secondsSinceFrame;
    due = std::min(due + seconds, maxMissedFrames * frame);  // after a long stall, the game goes on from there
    while (due >= frame - early && !HasQuit()) {
        due -= frame;
        bool isLast = due < frame - early;
        Step(frame, isLast);  // only the last one is drawn
    }
}

void Loop::Run(int frames) {
    for (int i = 0; i < frames; i++) Step();
}

bool Loop::RunUntil(const std::function<bool()>& condition, double maxSeconds) {
    for (int frames = int(maxSeconds * Time::frameRate); frames > 0; frames--) {
        if (condition()) return true;
        Step();
    }
    return condition();
}

bool Loop::WaitForNetworkAnswer(const std::function<bool()>& condition, const std::function<void()>& runFrame) {
    using Clock = std::chrono::steady_clock;
    constexpr int limit = 60;  // seconds
    auto end = Clock::now() + std::chrono::seconds(limit);
    int frames = 0;
    while (!condition()) {
        bool hasRunEnough = frames > limit * minFramesPerSecondOfWaiting;
        if (Clock::now() > end && hasRunEnough) return false;
        runFrame();
        frames++;
        std::this_thread::sleep_for(std::chrono::microseconds(200));  // the answering server needs the processor, too
    }
    return true;
}

void Loop::SetPaused(bool paused) {
    static bool now;  // static, as ForEachComponent takes a plain function
    now = paused;
    Updates::ForEachComponent([](Component& component) { component.OnPause(now); });
}

void Loop::Reset() {
    Scenes::Clear();
    Tasks::Clear();
    auto hooks = std::move(LoopState().hooks);
    int last = LoopState().lastHookId;
    LoopState() = State();
    LoopState().hooks = std::move(hooks);
    LoopState().lastHookId = last;
    Time::scale = 1;
    Time::now = Time::sceneStartTime = 0;
    Time::delta = Time::unscaledDelta = 0;
    // The frame numbers move on, so that nothing that was cached for an earlier frame counts as current.
    Time::fixedStepCount++;
    Time::frame += Time::frameRate;
}

}  // namespace engine
