// From one place to the next. A way out only says where it leads: what ends with the place does so by itself, see
// core/runtime/StateResets.h.
#pragma once
#include "game/core/state/Scenes.h"

namespace Ways {
using GameInformation::ForestType;

// `room`: that is played in there; none alone.
void To(const std::string& scene, ForestType fight = ForestType::NONE, const std::string& room = {});
void ApplyDestination();  // from here on it holds; the loading scene says so
TaskOf<bool> ConfirmMonsterLevel(
    int level);  // the character goes to monsters of this level; who is much weaker is asked

// --- A party fights in a room of its own, which its leader makes before anybody pays:
//
//   if (InParty() && !co_await Ways::CreatePartyRoom("DailyDungeon")) co_return;
//   Answer paid = co_await Ask(...);
//   if (!paid) co_return Ways::StayHere();
//   TellParty(paid);
//   Ways::To("Forest", ForestType::DAILYDUNGEON, PartyLink::room);

// "Foxes_DailyDungeon_0", or the first number that is free; after a fight the same one, with nobody in it. False: the
// player has been told, and nothing has changed.
TaskOf<bool> CreatePartyRoom(const char* dungeonKind);
// Whatever begins with it goes on without the panel it was started from, or the player would stay between the rooms.
Task RunDetached(Task task);
void LeavePartyRoom();  // after all: back among the others

}  // namespace Ways
