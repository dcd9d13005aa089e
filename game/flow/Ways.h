// Leads the player from one scene to the next. Callers only name the destination. Code that must clear something when
// the player leaves a place registers a function for that, see core/runtime/StateResets.h.
#pragma once
#include "game/core/state/Scenes.h"

namespace Ways {
using GameInformation::ForestType;

constexpr const char* roomVersion = "0.1";  // told to the room service with each connection

// `room`: the room to play in with others; "": alone.
void To(const std::string& scene, ForestType fight = ForestType::NONE, const std::string& room = {});
// Makes the destination the current scene, fight and room. The loading scene calls this.
void ApplyDestination();
// Asks a player who is much weaker than monsters of this level whether he wants to go in. False: he does not.
TaskOf<bool> ConfirmMonsterLevel(int level);

// --- A party fights in a room of its own, which its leader makes before anybody pays:
//
//   if (InParty() && !co_await Ways::CreatePartyRoom("DailyDungeon")) co_return;
//   Answer paid = co_await Ask(...);
//   if (!paid) co_return Ways::LeavePartyRoom();
//   TellParty(paid);
//   Ways::To("Forest", ForestType::DAILYDUNGEON, PartyLink::room);

// Makes a room such as "Foxes_DailyDungeon_0", with the first free number, and puts its name into PartyLink::room.
// After a fight the same room is emptied and used again. False: it failed, and the player knows why.
TaskOf<bool> CreatePartyRoom(const char* dungeonKind);
// Runs the task to its end, even if the panel that started it closes: otherwise the player would be left between two
// rooms.
Task RunDetached(Task task);
void LeavePartyRoom();  // returns to the room of this place if the fight does not begin after all

}  // namespace Ways
