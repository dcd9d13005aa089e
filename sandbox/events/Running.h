// The events that are on in this world, each in a file of its own:
//
//   static const bool runs = RunningEvent::Add({.id = 8, .type = 7, .describe = AddSundayToEvent});
#pragma once
#include "sandbox/items/Deal.h"

namespace sandbox {

struct RunningEvent {
    static constexpr int eventItemsPerStageClear = 3;  // how many items for the witches' chests a won stage brings
    int id, type;                                      // the numbers by which games know the event
    // Fills "Info" and "List" of `event`.
    void (*describe)(Json& event, const Character& to);
    // Returns how far the character has come in the event. Null: that is not told.
    Json (*progressOf)(Counters& counters, const Character& character) = nullptr;
    // Does the action that the player has chosen, or refuses it. Null: there is nothing to do.
    void (*doAction)(ScriptCall& call, Deal& deal, int action) = nullptr;
    std::vector<std::pair<int, double>> stageDrops{};         // what won stages drop: a kind, and its chance
    int firstAttendanceDay = 0, lastAttendanceDay = 1000000;  // on which days of attendance characters take part
    static bool Add(RunningEvent event);
    static std::vector<RunningEvent> For(const Character& character);  // sorted by id
};

bool HasAttendanceEventGift(Counters& counters, const Character& character);  // whether he can claim coins of the fair
// Returns whether the character can still get diamonds for a visit to the game's page.
bool HasStorePageVisitGift(Counters& counters, const Character& character);

}  // namespace sandbox
