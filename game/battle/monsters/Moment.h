// What all monsters ask in the same step: found out once for all of them.
#pragma once

struct Mode;

struct Moment {
    bool leads = false;            // this game thinks for them
    bool still = false;            // nobody moves: a pause, a cut scene, a countdown
    bool somePlayerAlive = false;  // some player still stands
    bool soloPlayerDown = false;   // who plays alone lies, or gets up just now
    bool isPlayerCasting = false;
    float depth = 0;  // the player's: monsters stand there too
    const Mode* mode = nullptr;

    static const Moment& Now();
};
