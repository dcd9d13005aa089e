// One of the stage's monsters, for a loading screen to show.
#pragma once
#include "game/core/Game.h"

struct LoadingScreen_MonsterAni {
    // The monster at this place of `GameInformation::monsterKinds`. None in battles that show no monster.
    static Ref<Node> Init(int index);
};
