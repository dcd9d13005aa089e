// The start of a stage for a whole party: if all members can pay, the leader's game makes a room, lets all of them pay,
// and calls them into it.
#pragma once
#include "game/core/Game.h"

struct PartyStart {
    // `stage`: below 0 for the daily dungeon. False: somebody can't pay, and all members have read who.
    static TaskOf<bool> CanAllMembersPay(int stage);
    static Task StartIfAllMembersCanPay();  // goes on with `WorldMapStartScreen::StartChecking` if nobody lacks stamina
    static Task PayAndEnter();
    // All members pay, or nobody does; then the leader's game calls the others into a room. False: somebody could not
    // pay, and all members have read so. `difficulty`: only for the daily dungeon.
    static TaskOf<bool> PayAndStartParty(const char* room, int difficulty = -1);
    static Task SayWhoLacksStamina();  // to all members
};
