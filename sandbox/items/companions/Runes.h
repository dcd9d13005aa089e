// What a companion's runes add, in percent, under the keys that the game reads.
#pragma once
#include "sandbox/Json.h"
#include "sandbox/items/Owned.h"

namespace sandbox {
Json RuneGainsToJson(const OwnedCompanion& companion);
bool HasFreeRunePlace(const OwnedCompanion& companion);  // whether a place is open and has no rune
}  // namespace sandbox
