#pragma once
#include "game/core/Game.h"

struct TutorialReward {
    // Loads the character's values again. After the tutorial it also loads the village again.
    static Task Load_Info_and_Stats();
};
