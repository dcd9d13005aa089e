// What a test changes for as long as it runs, however it ends: others share its process.
//
//   EachFrame polls([&] { other.Poll(); });
//   Instead count(PartyLink::memberCount, [] { return 2; });
#pragma once
#include <type_traits>
#include <utility>

#include "engine/core/Loop.h"

struct EachFrame {
    int hook;
    explicit EachFrame(std::function<void()> work)
        : hook(engine::Loop::On(engine::Loop::Phase::Deliver, std::move(work))) {}
    EachFrame(const EachFrame&) = delete;
    ~EachFrame() { engine::Loop::Off(hook); }
};

template <class T>
struct Instead {
    T& place;
    T before;
    Instead(T& place, std::type_identity_t<T> value) : place(place), before(std::exchange(place, std::move(value))) {}
    Instead(const Instead&) = delete;
    ~Instead() { place = std::move(before); }
};
