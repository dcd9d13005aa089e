// The permanent bonuses that a character gets for things that it has given to its collection.
#pragma once
#include "sandbox/items/Belongings.h"

namespace sandbox {

std::vector<std::pair<Gain, double>> CollectionGains(const Belongings& own);

}  // namespace sandbox
