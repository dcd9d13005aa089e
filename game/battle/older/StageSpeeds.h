#pragma once
#include "game/core/Game.h"

struct StageSpeeds {
    static Task Load_Info_and_Stats();
    static Task LoadSpawnMonsterDetails();  // speeds of the chosen stage's monsters
    static Task Equipped_Items();           // speeds and ranges of the own companions
};
