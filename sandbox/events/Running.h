// The events that are on in this world, each in a file of its own:
//
//   static const bool runs = RunningEvent::Add({.id = 95, .type = 3, .tell = AnswerCostumePairs, .act = Exchange});
#pragma once
#include "sandbox/items/Deal.h"

namespace sandbox {

struct RunningEvent {
    static constexpr int eventItemsPerClear = 3;                     // of the great event
    int id, type;                                                    // as games know them
    void (*tell)(Json& event, const Character& to);                  // its "Info" and "List"
    Json (*own)(Counters& counters, const Character& of) = nullptr;  // how far somebody is
    void (*act)(ScriptCall& call, Deal& deal, int what) = nullptr;   // refuses, or changes the deal
    std::vector<std::pair<int, double>> stageDrops{};                // after a won stage: a kind, and how likely
    int firstAttendanceDay = 0, lastAttendanceDay = 1000000;         // of attendance
    static bool Add(RunningEvent event);
    static std::vector<RunningEvent> For(const Character& character);  // by id
};

bool HasFairAttendanceGift(Counters& counters, const Character& character);  // of the fair, with its coins
bool HasPageVisitGift(Counters& counters, const Character& character);  // to the game's page: it brings diamonds once

}  // namespace sandbox
