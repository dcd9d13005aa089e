#include "engine/core/Task.h"

#include <queue>

#include "engine/core/Component.h"
#include "engine/core/Time.h"

namespace engine {

namespace {

struct Waiter {
    TaskRunRef run;
    unsigned ticket;
    std::int64_t frame = Time::frame;
    double due = 0;
    std::uint64_t order = 0;
    Until* until = nullptr;

    bool Waits() const { return run->state == TaskRun::State::Active && run->waiting && run->ticket == ticket; }
    friend bool operator<(const Waiter& a, const Waiter& b) {
        return a.due != b.due ? a.due > b.due : a.order > b.order;
    }
};

struct Waits {
    std::deque<Waiter> frame;
    std::vector<Waiter> fixedStep, frameEnd, conditions;
    std::priority_queue<Waiter> scaled, real;
    std::deque<Waiter> ready;  // those whose awaited task has ended
    std::vector<TaskRunRef> failed;
    std::uint64_t order = 0;
    bool waking = false;
};
Waits& All() {
    static auto& waits = *new Waits;
    return waits;
}
TaskRun* current = nullptr;

// One loop resumes what became ready, so that chains of tasks never grow the stack.
void WakeReady() {
    Waits& all = All();
    if (all.waking || current) return;
    all.waking = true;
    while (!all.ready.empty()) {
        Waiter next = std::move(all.ready.front());
        all.ready.pop_front();
        next.run->Wake(next.ticket);
    }
    all.waking = false;
}

void RunSleepers(std::priority_queue<Waiter>& sleepers, double now) {
    std::vector<Waiter> due;
    while (!sleepers.empty() && sleepers.top().due <= now + 1e-9) {
        due.push_back(sleepers.top());
        sleepers.pop();
    }
    for (auto& waiter : due) {
        if (waiter.frame == Time::frame)
            All().frame.push_back(std::move(waiter));  // began to wait in this frame, so it goes on in the next
        else
            waiter.run->Wake(waiter.ticket);
    }
}

void WakeAll(std::vector<Waiter>& list) {
    std::vector<Waiter> now = std::move(list);
    list.clear();
    for (auto& waiter : now) waiter.run->Wake(waiter.ticket);
}

}  // namespace

TaskRun::TaskRun() = default;
TaskRun::~TaskRun() = default;
TaskRun* TaskRun::Current() { return current; }

void TaskRun::Wake(unsigned woken) {
    if (state != State::Active || !waiting || ticket != woken || !owner->Alive()) return;
    Resume();
}

void TaskRun::Resume() {
    TaskRunRef keep(this);
    TaskRun* outer = std::exchange(current, this);
    running = true;
    waiting = false;
    while (!calls.empty()) {
        std::size_t depth = calls.size();
        calls.back().frame.resume();
        if (waiting || (stopping && calls.size() > depth)) break;
        if (calls.size() > depth) continue;
        Call done = calls.back();
        calls.pop_back();
        auto& promise = std::coroutine_handle<detail::PromiseBase>::from_address(done.frame.address()).promise();
        // An exception in the last step of a stopped task is still logged.
        (done.failure && !stopping ? *done.failure : failure) = std::move(promise.failure);
        done.frame.destroy();
        if (stopping) break;
    }
    running = false;
    current = outer;
    if (stopping)
        End(State::Stopped);
    else if (!waiting)
        End(failure ? State::Failed : State::Ended);
    WakeReady();
}

void TaskRun::Stop() {
    if (state != State::Active) return;
    stopping = true;
    if (!running) End(State::Stopped);
}

void TaskRun::End(State how) {
    TaskRunRef keep(this);
    state = how;
    if (owner) {
        auto& mine = owner->tasks;
        mine.back()->place = place;
        std::swap(mine[place], mine.back());
        mine.pop_back();
        owner = nullptr;
    }
    FreeCalls();
    auto waiting = std::exchange(waiters, {});
    if (how != State::Stopped)
        for (auto& [run, ticket] : waiting) All().ready.push_back({run, ticket});
    if (failure) {
        failureHandled |= how == State::Failed && !waiting.empty();
        if (!failureHandled) All().failed.push_back(keep);
    }
}

void TaskRun::FreeCalls() {
    while (!calls.empty()) {
        Call top = calls.back();
        calls.pop_back();
        top.frame.destroy();
    }
}

void detail::PushCall(std::coroutine_handle<> frame, std::exception_ptr* failure) {
    current->calls.push_back({frame, failure});
}

void TaskHandle::await_suspend(std::coroutine_handle<>) const {
    unsigned ticket = current->BeginWait();
    current->waiting = true;
    if (run->state != TaskRun::State::Active) return;  // stopped: never goes on
    run->waiters.emplace_back(TaskRunRef(current), ticket);
}

void TaskHandle::await_resume() const {
    if (!run || !run->failure) return;
    run->failureHandled = true;
    std::rethrow_exception(run->failure);
}

void Pause::await_suspend(std::coroutine_handle<>) const {
    Waits& all = All();
    Waiter waiter{TaskRunRef(current), current->BeginWait()};
    current->waiting = true;
    waiter.order = all.order++;
    switch (what) {
        case For::Frame:
            all.frame.push_back(std::move(waiter));
            break;
        case For::FrameEnd:
            all.frameEnd.push_back(std::move(waiter));
            break;
        case For::FixedStep:
            all.fixedStep.push_back(std::move(waiter));
            break;
        case For::Seconds:
            waiter.due = Time::now + std::max(seconds, 0.0);
            all.scaled.push(std::move(waiter));
            break;
        case For::RealSeconds:
            waiter.due = Time::RealNow() + std::max(seconds, 0.0);
            all.real.push(std::move(waiter));
            break;
    }
}

void Until::await_suspend(std::coroutine_handle<>) {
    Waiter waiter{TaskRunRef(current), current->BeginWait()};
    current->waiting = true;
    waiter.until = this;
    All().conditions.push_back(std::move(waiter));
}

bool Until::Holds() {
    try {
        return condition();
    } catch (...) {
        failure = std::current_exception();
        return true;
    }
}

void Tasks::RunDueTasks() {
    Waits& all = All();
    while (!all.frame.empty() && all.frame.front().frame < Time::frame) {
        Waiter next = std::move(all.frame.front());
        all.frame.pop_front();
        next.run->Wake(next.ticket);
    }
    RunSleepers(all.scaled, Time::now);
    RunSleepers(all.real, Time::RealNow());
    std::vector<Waiter> asked = std::move(all.conditions);
    all.conditions.clear();
    for (auto& waiter : asked) {
        if (!waiter.Waits()) continue;
        if (waiter.until->Holds())
            waiter.run->Wake(waiter.ticket);
        else
            all.conditions.push_back(std::move(waiter));
    }
}

void Tasks::RunFixedStep() { WakeAll(All().fixedStep); }
void Tasks::RunFrameEnd() { WakeAll(All().frameEnd); }

void Tasks::ReportFailures() {
    for (auto& run : std::exchange(All().failed, {}))
        if (!run->failureHandled)
            Guard(std::string("task ") + run->name, [&] { std::rethrow_exception(run->failure); });
}

void Tasks::Clear() { All() = {}; }

}  // namespace engine
