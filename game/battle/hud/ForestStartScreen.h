// The word "START" at the beginning of a stage. It disappears when its clip ends.
#pragma once
#include "game/ui/ActiveScreen.h"

class ForestStartScreen : public ActiveScreen {
public:
    Ref<Image> background;
    void AnimationEnd();
};
