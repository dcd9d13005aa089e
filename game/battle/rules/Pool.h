// A fight's objects by name: made from templates, and used again.
#pragma once
#include "game/core/Game.h"

// An inactive copy of the template `name`. If there is none, of the general template for the name's ending
// ("AnyForest", "AnyBulletForest"...). `RoomClient::make` is this; shared objects come from `Here::Make`.
Ref<Node> CopyTemplate(const std::string& name);

class Pool {  // an object is free again once it or its parent is inactive: nothing is handed back
public:
    // An inactive object without a parent, rotated and scaled as it was made; none if `maxCopies` are in use. Activate
    // it at once, or it is given out again.
    static Ref<Node> Take(const std::string& name, int maxCopies = 0);
    static Ref<Node> Keep(const std::string& name);  // makes one more, for later
};
