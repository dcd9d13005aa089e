// The ways out of a stage. All but the party's lead over the loading scene; a second tap meanwhile does nothing.
#pragma once
#include "game/core/Game.h"

class ForestStageClear : public Component {
public:
    void OnReplayAction();
    void OnClickReturnVillageAction(int type = 0);  // not 0: from the party's rewards
    void OnClickReturnWorldMapAction();
    void OnClickNextStageAction();
};
