// The state of the fight that all monsters need in a step, computed once for all of them.
#pragma once

struct Mode;

struct Moment {
    bool leads = false;  // this player's game decides what monsters do
    bool still = false;  // nobody moves: a pause, a cut scene, a countdown
    bool isAnyPlayerAlive = false;
    // no monster attacks a player alone while he has fallen or is getting up, or while the tutorial waits for a tap
    bool isSoloPlayerSpared = false;
    bool isPlayerCasting = false;
    float depth = 0;  // z of the player's character; monsters are moved to the same z
    const Mode* mode = nullptr;

    static const Moment& Now();
};
