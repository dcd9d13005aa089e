// Giving up: out of a stage before it is won.
#pragma once
#include "game/ui/PartyOrders.h"

namespace LeaveStage {
void Ask();                 // whether to give up
void ToVillage();           // in a party: asks first, and leaves it
void Now();                 // without a question, with what was picked up
void RemovePickedUpGold();  // what was picked up
bool FollowsPartyLeader();  // by the party's leader, who is here, too: only then going home means leaving it
bool WouldLeaveParty();     // going home now; `Ask` says so
bool LeaveWithParty(PartyOrders::Order home);  // out of a won fight: a leader takes all along, whoever is led is asked
void StopAutoRepeat();                         // what repeated itself, or followed a leader's wish, does so no more
}  // namespace LeaveStage
