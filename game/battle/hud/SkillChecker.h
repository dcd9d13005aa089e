// What is said when a skill is not ready yet.
#pragma once
#include "game/core/Game.h"

class SkillChecker : public Component {  // on the cover of a skill that waits
public:
    Ref<Image> normal;  // its picture; beside the cover if none is named
    void OnClick();
};
