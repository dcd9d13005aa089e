// Rare finds in the mine, which the chat announces.
#pragma once
#include "sandbox/Store.h"

namespace sandbox {

// Whether the player has a rare find that was not announced yet. It then counts as announced.
bool TakeUnannouncedRareFind(Store& store, const std::string& player);

}  // namespace sandbox
