#include "game/ui/Connecting.h"

#include "engine/core/Time.h"
#include "engine/net/events/EventClient.h"
#include "game/core/runtime/CoroutineHandler.h"

static Task CoverWhileSlow(std::function<bool()> isAnswered) {
    constexpr double soon = 1, longest = 10;
    co_await RealSeconds(soon);
    if (isAnswered()) co_return;
    Connecting covers;
    co_await Until([isAnswered, ends = Time::RealSecondsSinceStart() + longest] {
        return isAnswered() || !EventClient::Game().IsOpen() || Time::RealSecondsSinceStart() > ends;
    });
}

void Connecting::CoverUntil(std::function<bool()> isAnswered) {
    CoroutineHandler::Instance()->RunCoroutine(CoverWhileSlow(std::move(isAnswered)));
}
