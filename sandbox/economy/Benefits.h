// Gifts for charging, spending diamonds and new levels.
#pragma once
#include "sandbox/flow/Counters.h"

namespace sandbox {

Json ClaimableGiftsToJson(Counters& counters, const Character& character);  // which kinds have one to be claimed

}  // namespace sandbox
