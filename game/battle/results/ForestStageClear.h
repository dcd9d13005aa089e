// The ways out of a won stage, through the loading scene. While the loading window is open, a second tap does nothing.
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
