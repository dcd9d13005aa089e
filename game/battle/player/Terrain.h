// How the own character gets about: along the ground, or up and down too. What differs is a row.
#pragma once
#include "game/core/state/Scenes.h"

struct Terrain {
    GameInformation::ForestType type;
    bool twoAxes;
    float band;          // so far above or below a target it still strikes
    bool players;        // by itself it goes for other players, too
    bool readyOnTheWay;  // the next blow may be chosen before it is there

    static const Terrain& Now();
};
