// What a companion's runes add, in percent, as lists and team tell it.
#pragma once
#include "sandbox/Json.h"
#include "sandbox/items/Owned.h"

namespace sandbox {
Json RuneGainsToJson(const OwnedCompanion& companion);
bool HasFreeRunePlace(const OwnedCompanion& companion);  // open, and empty
}  // namespace sandbox
