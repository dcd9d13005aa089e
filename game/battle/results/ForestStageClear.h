// The ways out of a won stage. They lead over the loading scene, except for a party; until that scene begins, a second
// tap does nothing.
#pragma once
#include "game/core/Game.h"

class ForestStageClear : public Component {
public:
    void OnReplayAction();
    // 0: to the village; else a party's leader takes all to the next stage's map
    void OnClickReturnVillageAction(int type = 0);
    void OnClickReturnWorldMapAction();
    void OnClickNextStageAction();
};
