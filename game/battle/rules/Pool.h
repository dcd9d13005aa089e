// A fight's objects by name: made from templates, and used again.
#pragma once
#include "game/core/Game.h"

// Returns an inactive copy of the template `name`. If there is none, a general template is copied that has the same
// ending ("AnyForest", "AnyBulletForest"...); if that is missing, too, returns null. `RoomClient::make` is set to this
// function; to make objects that all players see, call `Here::Make`.
Ref<Node> CopyTemplate(const std::string& name);

class Pool {  // objects need not be given back: one is free again as soon as it or its parent is inactive
public:
    // Returns an inactive object without a parent, rotated and scaled as it was made. Null if `maxCopies` are in use; 0
    // means no limit. Activate the object at once, otherwise the next call returns it again.
    static Ref<Node> Take(const std::string& name, int maxCopies = 0);
    // makes one more object for later calls of `Take`; throws if it has no template
    static Ref<Node> Keep(const std::string& name);
};
