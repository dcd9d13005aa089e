#pragma once
#include "game/core/Game.h"

struct StageSpeeds {
    static Task Load_Info_and_Stats();
    static Task LoadSpawnMonsterDetails();  // of the chosen stage
    static Task Equipped_Items();           // of the own companions on the field
};
