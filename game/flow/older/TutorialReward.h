#pragma once
#include "game/core/Game.h"

struct TutorialReward {
    static Task Load_Info_and_Stats();  // loads the character's values again, then the village, if the guide is done
};
