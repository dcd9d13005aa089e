#include "engine/core/Task.h"

#include <queue>

#include "engine/core/Component.h"
#include "engine/core/Time.h"

namespace engine {

namespace {

struct WaitingTask {
    TaskRunRef run;
    unsigned ticket;
    std::int64_t frame = Time::frame;
    double due = 0;
    std::uint64_t order = 0;
    Until* until = nullptr;

    bool Waits() const { return run->state == TaskRun::State::Active && run->waiting && run->ticket == ticket; }
    friend bool operator<(const WaitingTask& a, const WaitingTask& b) {
        return a.due != b.due ? a.due > b.due : a.order > b.order;
    }
};

struct Waits {
    std::deque<WaitingTask> awaitingNextFrame;
    std::vector<WaitingTask> awaitingFixedStep, awaitingFrameEnd, awaitingCondition;
    std::priority_queue<WaitingTask> awaitingGameTime, awaitingRealTime;
    std::deque<WaitingTask> ready;  // tasks whose awaited task has ended
    std::vector<TaskRunRef> failed;
    std::uint64_t nextOrder = 0;
    bool waking = false;
};
Waits& All() {
    static auto& waits = *new Waits;
    return waits;
}
TaskRun* current = nullptr;

// Resumes the tasks that became ready, all from this one loop, so that chains of tasks never grow the stack.
void WakeReadyTasks() {
    Waits& all = All();
    if (all.waking || current) return;
    all.waking = true;
    while (!all.ready.empty()) {
        WaitingTask next = std::move(all.ready.front());
        all.ready.pop_front();
        next.run->WakeIfWaitingFor(next.ticket);
    }
    all.waking = false;
}

void WakeDueTasks(std::priority_queue<WaitingTask>& sleepers, double now) {
    constexpr double roundingError = 1e-9;
    std::vector<WaitingTask> due;
    while (!sleepers.empty() && sleepers.top().due <= now + roundingError) {
        due.push_back(sleepers.top());
        sleepers.pop();
    }
    for (auto& waiter : due) {
        const bool hasJustBegunToWait = waiter.frame == Time::frame;
        if (hasJustBegunToWait)
            All().awaitingNextFrame.push_back(std::move(waiter));  // every wait lasts until the next frame at least
        else
            waiter.run->WakeIfWaitingFor(waiter.ticket);
    }
}

void WakeAllTasks(std::vector<WaitingTask>& list) {
    std::vector<WaitingTask> now = std::move(list);
    list.clear();
    for (auto& waiter : now) waiter.run->WakeIfWaitingFor(waiter.ticket);
}

}  // namespace

TaskRun::TaskRun() = default;
TaskRun::~TaskRun() = default;
TaskRun* TaskRun::Current() { return current; }

void TaskRun::WakeIfWaitingFor(unsigned woken) {
    if (state != State::Active || !waiting || ticket != woken || !owner->Alive()) return;
    Resume();
}

// Removes the task's innermost call, which has ended. An exception that left it goes to its caller.
static void RemoveEndedCall(TaskRun& task) {
    const TaskRun::Call ended = task.calls.back();
    task.calls.pop_back();
    auto& promise = std::coroutine_handle<detail::PromiseBase>::from_address(ended.frame.address()).promise();
    const bool callerGoesOn = ended.failure && !task.stopping;
    // Without a caller, the exception becomes the task's own, which is logged.
    std::exception_ptr& receiver = callerGoesOn ? *ended.failure : task.failure;
    receiver = std::move(promise.failure);
    ended.frame.destroy();
}

// Runs the innermost call, then those that it begins and those that wait for it, until one has to wait.
static void RunUntilNextWait(TaskRun& task) {
    while (!task.calls.empty()) {
        const std::size_t callsBefore = task.calls.size();
        task.calls.back().frame.resume();
        if (task.waiting) return;
        const bool hasCalledAnother = task.calls.size() > callsBefore;
        if (!hasCalledAnother) RemoveEndedCall(task);
        if (task.stopping) return;
    }
}

void TaskRun::Resume() {
    const TaskRunRef keep(this);  // the steps below may drop the last other reference
    TaskRun* outer = current;
    current = this;
    running = true;
    waiting = false;
    RunUntilNextWait(*this);
    running = false;
    current = outer;
    if (stopping)
        End(State::Stopped);
    else if (!waiting)
        End(failure ? State::Failed : State::Ended);
    WakeReadyTasks();
}

void TaskRun::Stop() {
    if (state != State::Active) return;
    stopping = true;
    if (!running) End(State::Stopped);
}

void TaskRun::End(State how) {
    TaskRunRef keep(this);  // the owner's list may have the last reference
    state = how;
    if (owner) {  // takes it out of the owner's list; the last one moves to its place
        auto& all = owner->tasks;
        all.back()->place = place;
        std::swap(all[place], all.back());
        all.pop_back();
        owner = nullptr;
    }
    DestroyCallFrames();
    auto waiters = std::exchange(tasksAwaitingThis, {});
    if (how != State::Stopped)
        for (auto& [run, ticket] : waiters) All().ready.push_back({run, ticket});
    if (!failure) return;
    if (how == State::Failed && !waiters.empty()) failureHandled = true;  // they get the exception
    if (!failureHandled) All().failed.push_back(keep);
}

void TaskRun::DestroyCallFrames() {
    while (!calls.empty()) {
        Call top = calls.back();
        calls.pop_back();
        top.frame.destroy();
    }
}

void detail::PushCallOnCurrentTask(std::coroutine_handle<> frame, std::exception_ptr* failure) {
    current->calls.push_back({frame, failure});
}

void TaskHandle::await_suspend(std::coroutine_handle<>) const {
    unsigned ticket = current->NewWaitTicket();
    current->waiting = true;
    if (run->state != TaskRun::State::Active) return;  // the awaited task was stopped, so this one never goes on
    run->tasksAwaitingThis.emplace_back(TaskRunRef(current), ticket);
}

void TaskHandle::await_resume() const {
    if (!run || !run->failure) return;
    run->failureHandled = true;
    std::rethrow_exception(run->failure);
}

// `co_await` calls it: puts the running task among those that wait for the same.
void Pause::await_suspend(std::coroutine_handle<>) const {
    Waits& all = All();
    WaitingTask waiter{TaskRunRef(current), current->NewWaitTicket()};
    current->waiting = true;
    waiter.order = all.nextOrder;  // of two that are due at the same time, the first one goes on first
    all.nextOrder++;
    switch (what) {
        case For::Frame:
            all.awaitingNextFrame.push_back(std::move(waiter));
            break;
        case For::FrameEnd:
            all.awaitingFrameEnd.push_back(std::move(waiter));
            break;
        case For::FixedStep:
            all.awaitingFixedStep.push_back(std::move(waiter));
            break;
        case For::Seconds:
            waiter.due = Time::now + std::max(seconds, 0.0);
            all.awaitingGameTime.push(std::move(waiter));
            break;
        case For::RealSeconds:
            waiter.due = Time::RealSecondsSinceStart() + std::max(seconds, 0.0);
            all.awaitingRealTime.push(std::move(waiter));
            break;
    }
}

void Until::await_suspend(std::coroutine_handle<>) {
    WaitingTask waiter{TaskRunRef(current), current->NewWaitTicket()};
    current->waiting = true;
    waiter.until = this;
    All().awaitingCondition.push_back(std::move(waiter));
}

bool Until::Holds() {
    try {
        return condition();
    } catch (...) {
        failure = std::current_exception();
        return true;  // so that the task goes on, and gets the exception
    }
}

void Tasks::RunDueTasks() {
    Waits& all = All();
    while (!all.awaitingNextFrame.empty() && all.awaitingNextFrame.front().frame < Time::frame) {
        WaitingTask next = std::move(all.awaitingNextFrame.front());
        all.awaitingNextFrame.pop_front();
        next.run->WakeIfWaitingFor(next.ticket);
    }
    WakeDueTasks(all.awaitingGameTime, Time::now);
    WakeDueTasks(all.awaitingRealTime, Time::RealSecondsSinceStart());
    std::vector<WaitingTask> asked = std::move(all.awaitingCondition);  // tasks that go on may add new ones
    all.awaitingCondition.clear();
    for (auto& waiter : asked) {
        if (!waiter.Waits()) continue;
        if (waiter.until->Holds())
            waiter.run->WakeIfWaitingFor(waiter.ticket);
        else
            all.awaitingCondition.push_back(std::move(waiter));
    }
}

void Tasks::RunFixedStepTasks() { WakeAllTasks(All().awaitingFixedStep); }
void Tasks::RunFrameEndTasks() { WakeAllTasks(All().awaitingFrameEnd); }

void Tasks::ReportFailures() {
    auto failed = std::exchange(All().failed, {});
    for (auto& run : failed)
        if (!run->failureHandled)
            Guard(std::string("task ") + run->name, [&] { std::rethrow_exception(run->failure); });
}

void Tasks::Clear() { All() = {}; }

}  // namespace engine
