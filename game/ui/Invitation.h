// Invitations by other players lie over all panels for some seconds. They all appear in the same place, so that the
// player can still walk. A newer one covers the older one, whose time then stops.
#pragma once
#include "game/core/Game.h"

struct Invitation {
    // Counts the time while the player can answer, then fades the invitation out. Ends once it cannot be seen.
    static Task Fade(Ref<Node> invitation);
    static void ShowTimeLeft(Node& invitation, float part);  // 1: all of it
    // Whether the player can tap `button` and has a connection. Only then an invitation's time counts.
    static bool CanAnswer(Node& button);

    // A player who was told no twice within half a minute cannot ask again until it is over: otherwise his questions
    // would cover the village. The first no may have been a mistake.
    static void Decline(const std::string& from);
    static bool IsWelcome(const std::string& from);  // false also if this player has blocked him
};
