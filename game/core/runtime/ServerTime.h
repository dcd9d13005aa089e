// What time it is where the servers stand: their dates are meant so, whatever clock and country the phone has.
#pragma once
#include <optional>

#include "engine/data/Format.h"
#include "game/core/Game.h"

inline std::optional<TimeSpan> serverTimeOffset;  // of the phone's universal time; told on entering play
inline DateTime ServerNow() { return serverTimeOffset ? DateTime::UtcNow() + *serverTimeOffset : DateTime::Now(); }
