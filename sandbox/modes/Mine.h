// What the mine tells other rooms.
#pragma once
#include "sandbox/Store.h"

namespace sandbox {

// Whether the player has found something rare that the channel has not heard of. Each counts once.
bool ConsumeRareFind(Store& store, const std::string& player);

}  // namespace sandbox
