// Cooperative tasks: functions that can wait. Calling one only makes the task; a component runs it with StartTask.
#pragma once
#include <coroutine>
#include <exception>
#include <functional>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/Base.h"

namespace engine {

class Component;
class TaskRunRef;
template <class T>
class TaskOf;

// One started task: the stack of its calls, and what it waits for.
class TaskRun {
public:
    enum class State { Active, Ended, Failed, Stopped };
    TaskRun();
    ~TaskRun();
    State state = State::Active;
    std::exception_ptr failure;

    void Resume();
    void Stop();                             // the step that runs now, if any, finishes first
    void WakeIfWaitingFor(unsigned ticket);  // resumes the task if it still waits with this ticket
    // Each wait takes a new ticket, so that the end of an older wait cannot resume the task.
    unsigned NewWaitTicket() { return ++ticket; }

    struct Call {
        std::coroutine_handle<> frame;
        std::exception_ptr* failure;  // where the caller looks for an exception that left this call
    };
    std::vector<Call> calls;
    std::vector<std::pair<TaskRunRef, unsigned>> tasksAwaitingThis;
    Component* owner = nullptr;
    std::size_t place = 0;  // its index in the owner's `tasks`
    const char* name = "";
    int referenceCount = 0;
    unsigned ticket = 0;
    bool running = false, waiting = false, stopping = false, failureHandled = false;

    static TaskRun* Current();  // the task whose step runs now; null if there is none
private:
    void End(State how);
    void DestroyCallFrames();
};

// A counted reference to a TaskRun, so that a handle stays valid after its task has ended.
class TaskRunRef {
public:
    TaskRunRef(TaskRun* run = nullptr) : run(run) {
        if (run) run->referenceCount++;
    }
    TaskRunRef(const TaskRunRef& other) : TaskRunRef(other.run) {}
    TaskRunRef(TaskRunRef&& other) noexcept : run(std::exchange(other.run, nullptr)) {}
    TaskRunRef& operator=(TaskRunRef other) {
        std::swap(run, other.run);
        return *this;
    }
    ~TaskRunRef() {
        if (run && !--run->referenceCount) delete run;
    }
    TaskRun* operator->() const { return run; }
    TaskRun* Get() const { return run; }
    explicit operator bool() const { return run; }

private:
    TaskRun* run;
};

// What StartTask returns. `co_await` on it waits until the task has ended. If an exception ended the task, it is thrown
// again here. If the task was stopped, the waiting one never goes on.
class TaskHandle {
public:
    TaskHandle() = default;
    explicit TaskHandle(TaskRunRef run) : run(std::move(run)) {}
    bool Running() const { return run && run->state == TaskRun::State::Active && !run->stopping; }
    bool Failed() const { return run && run->state == TaskRun::State::Failed; }
    bool Ended() const { return run && run->state == TaskRun::State::Ended; }
    void Stop() const {
        if (run) run->Stop();
    }

    bool await_ready() const {
        return !run || run->state == TaskRun::State::Ended || run->state == TaskRun::State::Failed;
    }
    void await_suspend(std::coroutine_handle<>) const;
    void await_resume() const;

private:
    TaskRunRef run;
};

namespace detail {
struct PromiseBase {
    const char* name = "";
    std::exception_ptr failure;
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void unhandled_exception() { failure = std::current_exception(); }
};
template <class T>
struct Promise : PromiseBase {
    std::optional<T>* result = nullptr;
    TaskOf<T> get_return_object(const char* function = __builtin_FUNCTION());
    template <class U>
    void return_value(U&& value) {
        if (result) result->emplace(std::forward<U>(value));
    }
};
template <>
struct Promise<void> : PromiseBase {
    TaskOf<void> get_return_object(const char* function = __builtin_FUNCTION());
    void return_void() {}
};
void PushCallOnCurrentTask(std::coroutine_handle<> frame, std::exception_ptr* failure);
}  // namespace detail

// A task that returns a T. `co_await Other()` runs Other as part of the task that calls it.
template <class T = void>
class [[nodiscard]] TaskOf {
public:
    using promise_type = detail::Promise<T>;
    using Frame = std::coroutine_handle<promise_type>;
    TaskOf() = default;
    explicit TaskOf(Frame frame) : frame(frame) {}
    TaskOf(TaskOf&& other) noexcept : frame(std::exchange(other.frame, {})) {}
    TaskOf& operator=(TaskOf&& other) noexcept {
        std::swap(frame, other.frame);
        return *this;
    }
    ~TaskOf() {
        if (frame) frame.destroy();
    }
    explicit operator bool() const { return bool(frame); }
    Frame Release() { return std::exchange(frame, {}); }

    auto operator co_await() && {
        struct Awaiter {
            Frame frame;
            std::optional<std::conditional_t<std::is_void_v<T>, char, T>> result{};
            std::exception_ptr failure{};
            bool await_ready() { return !frame; }
            void await_suspend(std::coroutine_handle<>) {
                if constexpr (!std::is_void_v<T>) frame.promise().result = &result;
                detail::PushCallOnCurrentTask(std::exchange(frame, {}), &failure);
            }
            T await_resume() {
                if (failure) std::rethrow_exception(failure);
                if constexpr (!std::is_void_v<T>) return std::move(result.value());
            }
            ~Awaiter() {
                if (frame) frame.destroy();
            }
        };
        return Awaiter{Release()};
    }

private:
    Frame frame;
};
using Task = TaskOf<void>;

template <class T>
TaskOf<T> detail::Promise<T>::get_return_object(const char* function) {
    name = function;
    return TaskOf<T>(std::coroutine_handle<Promise>::from_promise(*this));
}
inline TaskOf<void> detail::Promise<void>::get_return_object(const char* function) {
    name = function;
    return TaskOf<void>(std::coroutine_handle<Promise>::from_promise(*this));
}

// What a task can wait for, as in `co_await Seconds(1)`. While the time scale is 0, Seconds does not end.
class Pause {
public:
    enum class For { Frame, Seconds, RealSeconds, FrameEnd, FixedStep };
    For what;
    double seconds = 0;
    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<>) const;
    void await_resume() const {}
};
inline Pause NextFrame() { return {Pause::For::Frame}; }
inline Pause Seconds(double seconds) { return {Pause::For::Seconds, seconds}; }
inline Pause RealSeconds(double seconds) { return {Pause::For::RealSeconds, seconds}; }
inline Pause FrameEnd() { return {Pause::For::FrameEnd}; }  // waits until this frame is drawn
// Waits for the end of a fixed step: the current one, or the next.
inline Pause FixedStep() { return {Pause::For::FixedStep}; }

// Waits until the condition holds. It is checked at once, then in each frame.
class Until {
public:
    explicit Until(std::function<bool()> condition) : condition(std::move(condition)) {}
    bool await_ready() const { return condition(); }
    void await_suspend(std::coroutine_handle<>);
    void await_resume() const {
        if (failure) std::rethrow_exception(failure);
    }
    bool Holds();  // true also if the condition threw; the waiting task then gets the exception

private:
    std::function<bool()> condition;
    std::exception_ptr failure;
};

// Called by the loop.
class Tasks {
public:
    static void RunDueTasks();  // those that wait for a frame, a time or a condition
    static void RunFixedStepTasks();
    static void RunFrameEndTasks();
    static void ReportFailures();  // logs the exceptions of tasks that nobody waited for
    static void Clear();
};

}  // namespace engine
