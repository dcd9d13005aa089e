// Small behaviours that panels and scene objects carry.
#pragma once
#include "engine/core/ClassInfo.h"
#include "engine/ui/Control.h"
#include "game/core/Game.h"

class AutoFade : public Component {  // a picture that fades in and out while the growth menu is open
public:
    float minAlpha = .5f, maxAlpha = 1, delta = .5f;
    Ref<Image> image;
    static inline std::function<bool()> growupOpen;  // set by the village's HUD

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    float alpha = .5f, deltaPrime = 0;
};

struct BarImage {  // two bars that grow towards each other
    Ref<Image> LeftBar, RightBar;
    void SetFillAmount(float amount);
};
