// What games report about their players; they expect no answer.
#include "sandbox/Sandbox.h"

EVENT_OF_ANYBODY("scene") { call.from.notes["scene"] = call.data["scene"].AsText(); }
EVENT_OF_ANYBODY("character_Change") { call.from.notes["level"] = call.data["level"].AsText(); }
EVENT_OF_ANYBODY("RANKUP") { call.from.notes["class"] = call.data["newclass"].AsText(); }
EVENT_OF_ANYBODY("LEVELUP") { call.from.notes["level"] = call.data["level"].AsText(); }
