// Counts hits that quickly follow each other, and shows banners for critical ones.
#pragma once
#include "game/ui/ActiveScreen.h"

class ComboScreen : public ActiveScreen {
public:
    Ref<Image> comboBackground;
    Ref<Text> combo;
};

// the banner of a critical hit; once it has faded, the next critical hit uses it again
class CriticalHit : public Component {
public:
    void CallingCritSlideRight();
    void CallingCritSlideUp();

private:
    Task SlideRight();
    Task SlideUp();
};
