// The events that are on in this world, each in a file of its own:
//
//   static const bool runs = RunningEvent::Add({.id = 95, .type = 3, .tell = AddCostumePairsToEvent, .act = Exchange});
#pragma once
#include "sandbox/items/Deal.h"

namespace sandbox {

struct RunningEvent {
    static constexpr int eventItemsPerStageClear = 3;  // how many items for the witches' chests a won stage brings
    int id, type;                                      // the numbers by which games know the event
    void (*tell)(Json& event, const Character& to);    // fills "Info" and "List" of `event`
    Json (*own)(Counters& counters, const Character& of) = nullptr;  // returns the character's progress in the event
    void (*act)(ScriptCall& call, Deal& deal, int what) = nullptr;   // does action `what`, or refuses it
    std::vector<std::pair<int, double>> stageDrops{};                // what won stages drop: a kind, and its chance
    int firstAttendanceDay = 0, lastAttendanceDay = 1000000;         // on which days of attendance characters take part
    static bool Add(RunningEvent event);
    static std::vector<RunningEvent> For(const Character& character);  // sorted by id
};

bool HasAttendanceEventGift(Counters& counters, const Character& character);  // whether he can claim coins of the fair
// Returns whether the character can still get diamonds for a visit to the game's page.
bool HasStorePageVisitGift(Counters& counters, const Character& character);

}  // namespace sandbox
