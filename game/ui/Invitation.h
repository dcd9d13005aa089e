// What another player asks lies over everything for a moment, in one place, so that one walks on: the newer question
// covers the older one, which waits.
#pragma once
#include "game/core/Game.h"

struct Invitation {
    static Task Fade(Ref<Node> invitation);  // by its `Window`; ends once it is gone. What covers it is closed first
};
