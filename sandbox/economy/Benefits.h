// Gifts for paying money, for spending diamonds and for reaching levels.
#pragma once
#include "sandbox/flow/Counters.h"

namespace sandbox {

Json ClaimableGiftsToJson(Counters& counters, const Character& character);  // which kinds of gifts can be claimed now

}  // namespace sandbox
