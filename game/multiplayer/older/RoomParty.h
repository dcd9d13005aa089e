// A party that only a room holds together: its leader tells all who is in it. Parties go by the event server now
// (PartyManager), so nobody may call this from outside.
#pragma once
#include "game/core/Game.h"

namespace RoomParty {

std::string Text();                  // who is in it, as this player leads it
void Read(const std::string& data);  // as its leader tells it
void SendToMembers(const std::string& call,
                   const std::string& text);  // to the other members, through the own character

void Enter(const std::string& leader, int id, int gender, int level);  // by an invitation
void Leave();

void PartyPushMember(const std::string& name, int viewID, int gender, int level, int hp, int mp, int id);
void ReleaseParty(const std::string& name);  // a member has left
void PartyMasterChangeRPC(int nMasterID, int nMasterViewID, const std::string& strMasterName);
std::string NextLeader();  // who is to lead after this player; empty if he doesn't lead, or is alone
void MasterChange();       // tells that one
void PaytyFired();         // this player was put out

}  // namespace RoomParty
