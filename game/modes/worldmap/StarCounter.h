// Counts the stars towards a reward, one for each half of a map. Its button stays hidden until there is something to
// be had.
#pragma once
#include "game/core/Game.h"

class StarCounter : public Component {
public:
    Ref<Text> StarCountText;
    int rewordStarNumber = 22, NextStageStarNumber = 22;  // the last goal that was reached, and the next

    void OnFrame() override;
    void StarRewordAction();
};
