// One of the stage's monsters, for a loading screen to show.
#pragma once
#include "game/core/Game.h"

struct LoadingScreen_MonsterAni {
    // Makes a copy of the monster at this index of `GameInformation::monsterKinds`. Null in battles that show no
    // monster.
    static Ref<Node> Init(int index);
};
