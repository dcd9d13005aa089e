// The temple's ranking of the fastest parties.
#pragma once
#include "sandbox/Store.h"

namespace sandbox::Temple {

void Won(Store& store, int mission, const std::vector<std::string>& party, double seconds);

}  // namespace sandbox::Temple
