// What players learn of each other.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

struct Others {
    static double PowerOf(const Character& character);
    static std::vector<Character> CharactersOnServer(Store& store,
                                                     const Character& of);  // on the same server, itself, too
    static int AccountNumberOf(Store& store, const Character& character);   // of its account, as games name a player
};

}  // namespace sandbox
