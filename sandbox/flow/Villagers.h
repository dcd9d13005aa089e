// Thirty invented characters who live in every local world, of levels 1 to 110: friends, rivals, sellers, guild
// members. They have no accounts, so nobody counts them among the players, and nobody reads their letters.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

struct Villagers {
    static constexpr int first = 1'000'001, count = 30;  // their characters' numbers, also used as account numbers
    static bool Is(int number) { return number >= first && number < first + count; }
    static std::optional<Character> Find(Store& store, int number);
    static std::vector<Character> All(Store& store);  // the lowest level first
    // Called whenever the servers start. Creates the characters in a new world; later it only restores lost records of
    // their names.
    static void CreateAll(Store& store);
};

}  // namespace sandbox
