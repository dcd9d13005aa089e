// What players are told about each other.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

struct Others {
    static double PowerOf(const Character& character);
    // Returns all characters on the same game server as `of`, and `of` itself.
    static std::vector<Character> CharactersOnSameServer(Store& store, const Character& of);
    // Returns the account's number, by which games identify a player. An invented character (villager) has no account,
    // so this is his own number.
    static int AccountNumberOf(Store& store, const Character& character);
};

}  // namespace sandbox
