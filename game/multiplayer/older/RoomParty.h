// An older kind of party, which existed only within a room: the leader's game tells the members' games who is in it.
// Parties now go through the event server (PartyManager), so other games cannot call these functions.
#pragma once
#include "game/core/Game.h"

namespace RoomParty {

// Returns the members as text. This player comes first, as the leader.
std::string Text();
void Read(const std::string& data);  // takes over the members from the leader's text
// Calls the function `call` on this player's character in the members' games.
void SendToMembers(const std::string& call, const std::string& text);

void Enter(const std::string& leader, int id, int gender, int level);  // joins that leader's party
void Leave();

void PartyPushMember(const std::string& name, int viewID, int gender, int level, int hp, int mp, int id);
void ReleaseParty(const std::string& name);  // removes a member who has left
void PartyMasterChangeRPC(int nMasterID, int nMasterViewID, const std::string& strMasterName);
std::string NextLeaderName();  // who leads after this player; "" if he does not lead, or is alone
void MasterChange();           // tells the next leader that he leads now
void PaytyFired();             // called when this player was removed from the party

}  // namespace RoomParty
