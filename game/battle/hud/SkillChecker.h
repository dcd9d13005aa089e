// Says that a skill is on cooldown when the player taps it.
#pragma once
#include "game/core/Game.h"

class SkillChecker : public Component {  // on the cover that lies over a skill's button during its cooldown
public:
    Ref<Image> normal;  // the skill's picture; if not set, the node "Picture" beside the cover is used
    void OnClick();
};
