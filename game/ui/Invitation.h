// Invitations by other players lie over all panels for some seconds. They all appear in the same place, so that the
// player can still walk. A newer one covers the older one, whose time then stops.
#pragma once
#include "game/core/Game.h"

struct Invitation {
    // Counts the time while the child "Window" can be tapped, then fades the invitation out. Ends once it cannot be
    // seen.
    static Task Fade(Ref<Node> invitation);
};
