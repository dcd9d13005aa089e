#include "game/ui/Connecting.h"

#include "engine/core/Time.h"
#include "engine/net/events/EventClient.h"
#include "game/core/runtime/CoroutineHandler.h"

static Task CoverAfterASecond(std::function<bool()> isDone) {
    constexpr double soon = 1;
    co_await RealSeconds(soon);
    if (isDone()) co_return;
    Connecting covers;
    co_await Until(isDone);
}

void Connecting::CoverWhileSlow(std::function<bool()> isDone) {
    CoroutineHandler::Instance()->RunCoroutine(CoverAfterASecond(std::move(isDone)));
}

void Connecting::CoverUntil(std::function<bool()> isAnswered) {
    constexpr double longest = 15;  // an answer can come some seconds after a gap in the line
    CoverWhileSlow([isAnswered = std::move(isAnswered), ends = Time::RealSecondsSinceStart() + longest] {
        return isAnswered() || !EventClient::Game().IsOpen() || Time::RealSecondsSinceStart() > ends;
    });
}
