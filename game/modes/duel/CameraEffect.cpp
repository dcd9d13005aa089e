#include "game/modes/duel/CameraEffect.h"

#include "engine/core/Time.h"
#include "engine/ui/Camera.h"
#include "game/battle/player/PlayerControlEvent.h"

FIELDS(CameraEffect, Component)
CALLS(CameraEffect, Shake, ZoomSkill)

void CameraEffect::Shake(float intensity) {
    if (!isShake) OriginalPos = node->Position();
    isShake = true;
    ShakeIntensity = intensity;
}
void CameraEffect::ZoomSkill(float from, float to, float speedIn, float speedOut) {
    zoomFrom = from;
    zoomTo = to;
    zoomSpeedIn = speedIn;
    zoomSpeedOut = speedOut;
    isStopCamZoom = true;  // until it has zoomed out again
    isZoomSkill = true;    // until it has zoomed in
}
void CameraEffect::OnFrame() {
    UpdateShake();
    UpdateZoom();
}

void CameraEffect::UpdateShake() {
    constexpr float decay = .02f;
    if (!isShake) return;
    isShake = ShakeIntensity > 0;
    Vec3 off = isShake ? Vec3{Random(-1.f, 1.f), Random(-1.f, 1.f), 0} * ShakeIntensity : Vec3();
    node->SetPosition(OriginalPos + off);
    ShakeIntensity -= decay;
}

void CameraEffect::UpdateZoom() {
    auto camera = Camera::Main();
    const bool isZooming = isStopCamZoom, zoomsIn = isZoomSkill;  // first it zooms in, then out
    if (!camera || !isZooming) return;
    const float from = zoomsIn ? zoomFrom : zoomTo, to = zoomsIn ? zoomTo : zoomFrom;
    elapsed += Time::delta * (zoomsIn ? zoomSpeedIn : zoomSpeedOut);
    camera->size = elapsed >= 1 ? to : from + (to - from) * elapsed;
    if (elapsed < 1) return;
    using Behaviour = PlayerControlEvent::PlayerBehaviourEvent;
    const bool isStageCleared = PlayerControlEvent::playerBehaviourEvent == Behaviour::Clear;
    if (zoomsIn && !isStageCleared) return;  // stays near until then
    elapsed = 0;
    if (zoomsIn)
        isZoomSkill = false;  // from now on it zooms out
    else
        isStopCamZoom = false;  // the effect is over
}
