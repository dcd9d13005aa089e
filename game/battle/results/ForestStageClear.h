// The ways out of a won stage. They lead over the loading scene, except for a party; until that scene begins, a second
// tap does nothing.
#pragma once
#include "game/core/Game.h"

class ForestStageClear : public Component {
public:
    void OnReplayAction();
    // A player alone goes to the village. A party's leader takes all to the world map, and to the chosen stage if
    // `type` is not 0.
    void OnClickReturnVillageAction(int type = 0);
    void OnClickReturnWorldMapAction();
    void OnClickNextStageAction();
};
