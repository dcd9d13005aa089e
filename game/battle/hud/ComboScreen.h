// How many blows have met in a row, and the banners of critical ones.
#pragma once
#include "game/ui/ActiveScreen.h"

class ComboScreen : public ActiveScreen {
public:
    Ref<Image> comboBackground;
    Ref<Text> combo;
};

class CriticalHit : public Component {  // a banner; off again it is free for the next hit
public:
    void CallingCritSlideRight();
    void CallingCritSlideUp();

private:
    Task SlideRight();
    Task SlideUp();
};
