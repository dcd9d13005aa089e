// What the collection gives its owner for good.
#pragma once
#include "sandbox/items/Belongings.h"

namespace sandbox {

std::vector<std::pair<Gain, double>> CollectionGains(const Belongings& own);

}  // namespace sandbox
