#include "game/battle/older/CameraEffects.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "game/battle/player/PlayerControlEvent.h"

FIELDS(CameraEffect, Component)
CALLS(CameraEffect, Shake, ZoomSkill)
FIELDS(Camera_PlayerController, Component, m_pCameraParent, m_pPlayer, m_pPlayerDistanceToCalibrate, m_fLerpTime,
       m_fCameraPosY)
CALLS(Camera_PlayerController, Init, Run)
FIELDS(CameraZoomInOut, Component, mainCamera, ZoomCamera, ZoomInOutCanvas, CustomCanvas, arrowLeft, arrowRight,
       CustomizingPanel)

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

// Fingers that part draw near once the first one lifts, fingers that close go back.
void CameraZoomInOut::OnFrame() {
    if (!mainCamera || !ZoomCamera || !CustomizingPanel) return;
    if (CustomizingPanel->Active() && Input::TouchCount() == 2) {
        const Touch &one = Input::GetTouch(0), &two = Input::GetTouch(1);
        if (one.phase == TouchEvent::Phase::Move) {
            touchesPrevPosDifference = (one.position - one.delta - two.position + two.delta).Length();
            touchesCurPosDifference = (one.position - two.position).Length();
        }
        if (one.phase == TouchEvent::Phase::End && touchesPrevPosDifference != touchesCurPosDifference)
            Show(touchesPrevPosDifference < touchesCurPosDifference);
    }
    mainCamera->size = Clamp(mainCamera->size, 2.f, 5.f);
}
void CameraZoomInOut::Show(bool near) {
    mainCamera->node->SetActive(!near), ZoomCamera->node->SetActive(near);
    for (auto& arrow : {arrowLeft, arrowRight})
        if (arrow) arrow->node->SetActive(!near);
    ZoomCamera->node->SetPosition(near ? Vec3{1.5f, .5f, -10} : Vec3{0, 0, -10});
    ZoomCamera->size = near ? 2.f : 5.f;
}
