// The rooms that are always there, however empty: no player creates them. Listed in standing_rooms.json.
#pragma once
#include "sandbox/rooms/RoomServerCore.h"

namespace sandbox {

void AddStandingRooms(RoomServerCore& core);

}  // namespace sandbox
