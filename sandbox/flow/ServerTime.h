// What time it is for the servers, in seconds since 1970: the clock that tests set.
#pragma once
#include "engine/data/Format.h"

namespace sandbox {

inline std::int64_t ServerTime() { return engine::DateTime::UtcNow().milliseconds / 1000; }

}  // namespace sandbox
