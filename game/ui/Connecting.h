// While at least one object of this class exists, "Connecting" covers the screen and taps are ignored.
#pragma once
#include <functional>
#include <memory>

#include "game/core/Game.h"

class Connecting {
public:
    Connecting() { waiting++; }
    Connecting(const Connecting&) = delete;
    ~Connecting() {
        if (since == forgotten) waiting--;
    }
    static bool IsAnyActive() { return waiting > 0; }
    // For requests: waits for the task, and covers the screen if that takes longer than a second.
    template <class T>
    static TaskOf<T> CoverIfSlow(TaskOf<T> task) {
        auto running = std::make_shared<bool>(true);  // is gone once the task has ended or was stopped
        CoverWhileSlow([watched = std::weak_ptr(running)] { return watched.expired(); });
        co_return co_await std::move(task);
    }
    // For events: covers the screen if the answer takes longer than a second, until it has come or the link is lost.
    static void CoverUntil(std::function<bool()> isAnswered);
    // What both do: covers the screen from the first second on, until `isDone` returns true.
    static void CoverWhileSlow(std::function<bool()> isDone);
    static void Forget() {  // objects from before no longer count
        waiting = 0;
        forgotten++;
    }

private:
    static inline int waiting = 0, forgotten = 0;
    const int since = forgotten;
};
