// How often a character did what: towers climbed, entries used, puzzle pieces found.
//
//   Counters counters = Counters::Of(call.store, character);
//   counters["today/dungeon/3"]++;      // what begins with "today/" is 0 again tomorrow
//   counters.Save(call.store, character);
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

std::string Today();
constexpr int templeEntriesPerDay = 2;       // into each mission of the temple
constexpr int freeDungeonEntriesPerDay = 1;  // into the daily dungeon and the tower, before they take tickets

struct Counter {
    std::string name;
    int count = 0;
};

struct Counters {
    std::string day;
    std::vector<Counter> all;

    static Counters Of(Store& store, const Character& character);
    void Save(Store& store, const Character& character) const;
    int& operator[](std::string_view name);
};

}  // namespace sandbox
