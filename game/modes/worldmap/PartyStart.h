// A leader starts a stage for the whole party: all can pay, all pay, a room is made, and everybody is called into it.
#pragma once
#include "game/core/Game.h"

struct PartyStart {
    static TaskOf<bool> AllCanPay(int stage);  // below 0: the day's dungeon; says who cannot
    static Task StartIfAllCanPay();            // goes on with `WorldMapStartScreen::StartChecking` if nobody lacks any
    static Task PayAndEnter();
    // All pay, or nobody does; then the others are called into a room. False: somebody could not, and all know it.
    static TaskOf<bool> PayAndStartParty(const char* room, int difficulty = -1);  // of the day's dungeon
    static Task SayWhoLacksStamina();                                             // the others read it, too
};
