// The servers' time. All dates that they send are in it, whatever the phone's clock and time zone say.
#pragma once
#include <optional>

#include "engine/data/Format.h"
#include "game/core/Game.h"

// The phone's UTC time plus this is the servers' time. It is known once a character has entered play.
inline std::optional<TimeSpan> serverTimeOffset;
inline DateTime ServerNow() { return serverTimeOffset ? DateTime::UtcNow() + *serverTimeOffset : DateTime::Now(); }
