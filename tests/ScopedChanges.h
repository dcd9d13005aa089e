// What a test changes for as long as it runs, however it ends: others share its process.
//
//   ScopedFrameHook polls([&] { other.Poll(); });
//   Instead count(PartyLink::memberCount, [] { return 2; });
#pragma once
#include <type_traits>
#include <utility>

#include "engine/core/Loop.h"

struct ScopedFrameHook {
    int hook;
    explicit ScopedFrameHook(std::function<void()> work)
        : hook(engine::Loop::On(engine::Loop::Phase::Receive, std::move(work))) {}
    ScopedFrameHook(const ScopedFrameHook&) = delete;
    ~ScopedFrameHook() { engine::Loop::Off(hook); }
};

template <class T>
struct ScopedValue {
    T& place;
    T before;
    ScopedValue(T& place, std::type_identity_t<T> value)
        : place(place), before(std::exchange(place, std::move(value))) {}
    ScopedValue(const ScopedValue&) = delete;
    ~ScopedValue() { place = std::move(before); }
};
