// Leaving a stage before it is won.
#pragma once
#include "game/ui/PartyOrders.h"

namespace LeaveStage {
void Ask();                 // asks whether to leave
void ReturnToVillage();     // in a party it asks first, as the player then leaves the party
void Now();                 // leaves without a question; the player keeps the gold that he has picked up
void RemovePickedUpGold();  // takes away the gold that was picked up in this stage
bool FollowsPartyLeader();  // true for a party's member whose leader is in this room
bool WouldLeaveParty();     // whether going to the village now means leaving the party
// Call it after a won fight. A party's leader takes all members along; a member is asked whether to leave the party.
// Returns false if this player goes alone.
bool LeaveWithParty(PartyOrders::Order order);
std::string CountdownText(int seconds);  // "Back to the village in 2 s"
void StopAutoRepeat();                   // ends auto repeat if "Advance forward!" or the party's leader began it
}  // namespace LeaveStage
