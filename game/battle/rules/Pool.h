// Things of a fight by name: made from templates, and used again.
#pragma once
#include "game/core/Game.h"

// A copy of the template of this name, switched off. Without one: of the general one for its ending ("AnyForest",
// "AnyBulletForest"...), named the same way. `RoomClient::make` is this; shared objects come from `Here::Make`.
Ref<Node> CopyTemplate(const std::string& name);

class Pool {  // what is off, or hangs on something that is, is free: nothing is handed back
public:
    // Off, at the scene's root, turned and sized as made; none if `most` are busy. Switch it on at once.
    static Ref<Node> Take(const std::string& name, int maxCopies = 0);
    static Ref<Node> Keep(const std::string& name);  // makes one more, for later
};
