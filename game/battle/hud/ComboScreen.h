// Counts hits that quickly follow each other, and shows banners for critical ones.
#pragma once
#include "game/ui/ActiveScreen.h"

class ComboScreen : public ActiveScreen {
public:
    Ref<Image> comboBackground;
    Ref<Text> combo;
};

class CriticalHit : public Component {  // the banner of a critical hit; used again once it is off
public:
    void CallingCritSlideRight();
    void CallingCritSlideUp();

private:
    Task SlideRight();
    Task SlideUp();
};
