// The start of a stage for a whole party: if all members can pay, the leader's game makes a room, lets all of them pay,
// and calls them into it.
#pragma once
#include "game/core/Game.h"

struct PartyStart {
    // `stage`: below 0 for the daily dungeon. Returns false if somebody can't pay; then all members have been told who.
    static TaskOf<bool> CanAllMembersPay(int stage);
    static Task StartIfAllMembersCanPay();  // goes on with `WorldMapStartScreen::StartChecking` if nobody lacks stamina
    static Task PayAndEnter();
    // All members pay, or nobody does; then the leader's game calls the others into a room. Returns false if somebody
    // could not pay; then all members have been told. `difficulty`: only for the daily dungeon.
    static TaskOf<bool> PayAndStartParty(const char* room, int difficulty = -1);
    static Task SayWhoLacksStamina();  // called in the members' games: tells their players who lacks stamina

    // What `PartyLink::EmitStartStageFail` tells the members; names for "{0}" follow behind "@". Their games show only
    // these sentences and those of `ErrorCodes`: otherwise a leader could write as if he were the game.
    static constexpr const char *staminaLack = "열쇠가 부족한 파티인원이 있습니다.",
                                *unstable = "네트워크의 연결이 불안정하게 종료되었습니다",
                                *ticketLack = "{0} doesn't have enough tickets.",
                                *entriesUsedUp = "{0} has used up all of today's opportunities.";
};
