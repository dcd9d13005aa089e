// A fight's objects by name: made from templates, and used again.
#pragma once
#include "game/core/Game.h"

// Returns an inactive copy of the template `name`. If there is none, a copy of the general template for the end of that
// name ("AnyForest", "AnyBulletForest"...), or null if that is missing, too. `RoomClient::make` is set to this
// function; to make objects that all players see, call `Here::Make`.
Ref<Node> CopyTemplate(const std::string& name);

class Pool {  // an object is free again once it or its parent is inactive: nothing is handed back
public:
    // Returns an inactive object without a parent, rotated and scaled as it was made. Null if `maxCopies` are in use; 0
    // means no limit. Activate the object at once, or it is given out again.
    static Ref<Node> Take(const std::string& name, int maxCopies = 0);
    static Ref<Node> Keep(const std::string& name);  // makes one more object, for later; throws if it has no template
};
