#include "game/multiplayer/older/PartyTouchManager.h"

#include "engine/ui/Camera.h"
#include "engine/ui/Input.h"

FIELDS(PartyTouchManager, Component)

void PartyTouchManager::OnFrame() {
    if (!Input::TouchCount()) return;
    const Touch& touch = Input::GetTouch(0);
    Vec3 at = Camera::Main()->ScreenToWorld(touch.position);
    if (touch.phase == TouchEvent::Phase::Begin) {
        gObj = Input::inWorld ? Input::inWorld(at) : Ref<Node>();
        if (gObj) m0 = gObj->Position() - at;
    } else if (touch.phase == TouchEvent::Phase::End) {
        gObj = {};
    } else if (gObj)
        gObj->SetPosition(at + m0);
}
