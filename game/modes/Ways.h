// Into a fight, from wherever its door is: who plays in a party makes a room, tells the others, and then goes in.
//
//   if (InParty() && !co_await Ways::MakeRoom("DailyDungeon")) co_return;
//   Answer paid = co_await Ask(...);  // only now: nobody pays for a room that cannot be had
//   if (!paid) co_return Ways::StayHere();
//   TellParty(paid);
//   Ways::Into([] { ChangeToScene(EToScene::FOREST), forestType = ForestType::DAILYDUNGEON; });
#pragma once
#include "game/core/Game.h"

namespace Ways {

// "Foxes_DailyDungeon_0", or the first number that is free; a room that the party is in already will do. `Here::room`
// names it. False: the player has been told, and nothing has changed.
TaskOf<bool> MakeRoom(const char* kind);
// Whatever begins with it goes on without the panel it was started from, or the player would stay between the rooms.
Task GoOn(Task way);
void StayHere();  // after all: in the village back among the others

// `choose` raises one flag for the loading scene and says which fight it is. It is asked again by "Again", so whatever
// else it needs stands in the mode's record.
void Into(void (*choose)());

}  // namespace Ways
