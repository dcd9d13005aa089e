// The player's stars, and how many the next reward takes: there is one for each half of a map. The button that takes
// rewards is hidden, as there are none yet.
#pragma once
#include "game/core/Game.h"

class StarCounter : public Component {
public:
    Ref<Text> StarCountText;
    // How many stars the last goal needed that was reached, and how many the next one needs.
    int rewordStarNumber = 22, NextStageStarNumber = 22;

    void OnFrame() override;
    void StarRewordAction();
};
