// The word with which a stage begins. It goes when its clip has ended.
#pragma once
#include "game/ui/ActiveScreen.h"

class ForestStartScreen : public ActiveScreen {
public:
    Ref<Image> background;
    void AnimationEnd();
};
