// Changes that are undone at the end of the scope, however the test ends, because other tests run in the same process.
//
//   ScopedFrameHook polls([&] { other.Poll(); });
//   ScopedValue count(PartyLink::memberCount, [] { return 2; });
#pragma once
#include <type_traits>
#include <utility>

#include "engine/core/Loop.h"

// Calls `work` in each frame, as long as this object exists.
struct ScopedFrameHook {
    int hook;
    explicit ScopedFrameHook(std::function<void()> work)
        : hook(engine::Loop::On(engine::Loop::Phase::Receive, std::move(work))) {}
    ScopedFrameHook(const ScopedFrameHook&) = delete;
    ~ScopedFrameHook() { engine::Loop::Off(hook); }
};

// Gives `place` another value, as long as this object exists.
template <class T>
struct ScopedValue {
    T& place;
    T before;
    ScopedValue(T& place, std::type_identity_t<T> value)
        : place(place), before(std::exchange(place, std::move(value))) {}
    ScopedValue(const ScopedValue&) = delete;
    ~ScopedValue() { place = std::move(before); }
};
