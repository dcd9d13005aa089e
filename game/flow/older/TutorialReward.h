#pragma once
#include "game/core/Game.h"

struct TutorialReward {
    static Task Load_Info_and_Stats();  // what the character has become; then the guide goes on in the village
};
