#include "game/ui/widgets/SmallWidgets.h"

#include "engine/core/Time.h"
#include "engine/ui/Graphics.h"

FIELDS(AutoFade, Component, minAlpha, maxAlpha, delta, image)
RECORD(BarImage, LeftBar, RightBar)

void AutoFade::OnFirstFrame() {
    image->color = {1, 1, 1, minAlpha};
    deltaPrime = delta;
}
void AutoFade::OnFrame() {
    if (!growupOpen || !growupOpen()) return;
    image->color = {1, 1, 1, alpha};
    alpha += deltaPrime * Time::delta;  // `deltaPrime` is negative while the picture fades out
    if (alpha >= maxAlpha) {
        alpha = maxAlpha;
        deltaPrime = -delta;
    } else if (alpha <= minAlpha) {
        alpha = minAlpha;
        deltaPrime = delta;
    }
}

void BarImage::SetFillAmount(float amount) {
    LeftBar->type = ImageType::Filled;
    LeftBar->fillMethod = FillMethod::Horizontal;
    LeftBar->fillOrigin = 0;
    RightBar->fillOrigin = 1;
    LeftBar->SetFillAmount(amount);
    RightBar->SetFillAmount(amount);
}
