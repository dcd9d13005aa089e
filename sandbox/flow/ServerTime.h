// What time it is for the servers, in seconds since 1970: the clock that tests set.
#pragma once
#include "engine/data/Format.h"

namespace sandbox {

inline std::int64_t ServerTime() { return engine::DateTime::UtcNow().milliseconds / 1000; }

// What was written while the clock was ahead: a time further away than it can be counts as now.
inline std::int64_t CorrectFutureTime(std::int64_t time, std::int64_t maxAhead = 0, std::int64_t now = ServerTime()) {
    return time > now + maxAhead ? now : time;
}

}  // namespace sandbox
