#include "game/battle/older/CameraEffects.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "game/battle/player/PlayerControlEvent.h"

FIELDS(CameraEffect, Component)
CALLS(CameraEffect, Shake, ZoomSkill)
FIELDS(Camera_PlayerController, Component, m_pCameraParent, m_pPlayer, m_pPlayerDistanceToCalibrate, m_fLerpTime,
       m_fCameraPosY)
CALLS(Camera_PlayerController, Init, Run)

void CameraEffect::Shake(float intensity) {
    if (!isShake) OriginalPos = node->Position();
    isShake = true, ShakeIntensity = intensity;
}
void CameraEffect::ZoomSkill(float from, float to, float speedIn, float speedOut) {
    zoomFrom = from, zoomTo = to, zoomSpeedIn = speedIn, zoomSpeedOut = speedOut;
    isZoomSkill = isStopCamZoom = true;
}
void CameraEffect::OnFrame() { RunShake(), RunZoom(); }

void CameraEffect::RunShake() {
    constexpr float decay = .02f;
    if (!isShake) return;
    isShake = ShakeIntensity > 0;
    Vec3 off = isShake ? Vec3{Random(-1.f, 1.f), Random(-1.f, 1.f), 0} * ShakeIntensity : Vec3();
    node->SetPosition(OriginalPos + off);
    ShakeIntensity -= decay;
}

void CameraEffect::RunZoom() {
    auto camera = Camera::Main();
    if (!camera || (!isZoomSkill && !isStopCamZoom)) return;
    elapsed += Time::delta * (isZoomSkill ? zoomSpeedIn : zoomSpeedOut);
    float from = isZoomSkill ? zoomFrom : zoomTo, to = isZoomSkill ? zoomTo : zoomFrom;
    camera->size = elapsed >= 1 ? to : from + (to - from) * elapsed;
    bool stays =
        isZoomSkill && PlayerControlEvent::playerBehaviourEvent != PlayerControlEvent::PlayerBehaviourEvent::Clear;
    if (elapsed < 1 || stays) return;
    (isZoomSkill ? isZoomSkill : isStopCamZoom) = false;
    elapsed = 0;
}

void Camera_PlayerController::Init() {
    auto camera = Camera::Main();
    if (!camera || !m_pCameraParent) return;
    camera->node->SetParent(m_pCameraParent);
    camera->node->SetLocalPosition(m_v3MainCameraPos);
    m_pCameraParent->SetParent({});
    m_pCameraParent->SetPosition({m_pCameraParent->Position().x, m_fCameraPosY, 0});
}
void Camera_PlayerController::Run() {
    if (!m_pCameraParent || !m_pPlayer) return;
    Vec3 at = m_pCameraParent->Position();
    float ahead = m_pPlayer->flipX ? m_pPlayerDistanceToCalibrate : -m_pPlayerDistanceToCalibrate;
    float goal = node->Position().x + ahead;
    m_pCameraParent->SetPosition({at.x + (goal - at.x) * Clamp01(Time::delta * m_fLerpTime), at.y, at.z});
}
