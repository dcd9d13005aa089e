// Invitations by other players lie over everything for some seconds, all in one place, so that the player can walk on.
// A newer one covers the older one, whose time then stops.
#pragma once
#include "game/core/Game.h"

struct Invitation {
    // Counts the time while the child "Window" can be tapped, then fades the invitation out. Ends once it cannot be
    // seen.
    static Task Fade(Ref<Node> invitation);
};
