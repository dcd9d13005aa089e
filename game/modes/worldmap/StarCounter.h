// The player's stars, and how many the next reward takes: there is one for each half of a map. The button that takes
// rewards is hidden, as there are none yet.
#pragma once
#include "game/core/Game.h"

class StarCounter : public Component {
public:
    Ref<Text> StarCountText;
    int rewordStarNumber = 22, NextStageStarNumber = 22;  // the last goal that was reached, and the next

    void OnFrame() override;
    void StarRewordAction();
};
