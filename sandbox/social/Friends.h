// Friendships between characters.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

struct Friends {
    static bool Are(Store& store, const Character& one, const Character& other);
    static void Forget(Sandbox& world, const Character& character);  // removes a deleted character from all lists
};

}  // namespace sandbox
