#include "game/ui/widgets/TapIndicator.h"

#include "engine/ui/Input.h"

FIELDS(TapIndicator, Component, ring)

void TapIndicator::OnFrame() {
    for (int i = 0; i < Input::TouchCount(); i++) {
        const Touch& touch = Input::GetTouch(i);
        if (touch.phase != TouchEvent::Phase::Begin) continue;
        ring->SetActive(false);  // so that its animation starts again
        ring->SetAnchoredPosition(touch.position - Vec2(screenWidth, screenHeight) * .5f);
        ring->SetActive(true);
    }
}
