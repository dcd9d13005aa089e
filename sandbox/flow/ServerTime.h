// The servers' time in seconds since 1970. Tests can set its clock.
#pragma once
#include "engine/data/Format.h"

namespace sandbox {

inline std::int64_t ServerTime() { return engine::DateTime::UtcNow().milliseconds / 1000; }

// Returns the same moment in the servers' local time, in which games get all dates.
inline engine::DateTime ToLocalTime(engine::DateTime utc) {
    return utc + (engine::DateTime::Now() - engine::DateTime::UtcNow());
}

// Returns `time`, or `now` if it lies more than `maxAhead` seconds in the future: it was then stored while the clock
// was ahead.
inline std::int64_t CorrectFutureTime(std::int64_t time, std::int64_t maxAhead = 0, std::int64_t now = ServerTime()) {
    return time > now + maxAhead ? now : time;
}

}  // namespace sandbox
