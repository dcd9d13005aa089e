// What games tell without waiting for an answer.
#include "sandbox/Sandbox.h"

EVENT("scene") { call.from.notes["scene"] = call.data["scene"].AsText(); }
EVENT("character_Change") { call.from.notes["level"] = call.data["level"].AsText(); }
