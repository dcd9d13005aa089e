// What a companion's runes add, in percent, under the keys that the game reads.
#pragma once
#include "sandbox/Json.h"
#include "sandbox/items/Owned.h"

namespace sandbox {
Json RuneGainsToJson(const OwnedCompanion& companion);
bool HasFreeRunePlace(const OwnedCompanion& companion);  // open, and empty
}  // namespace sandbox
