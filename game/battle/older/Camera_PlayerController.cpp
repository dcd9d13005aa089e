#include "game/battle/older/Camera_PlayerController.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"

FIELDS(Camera_PlayerController, Component, m_pCameraParent, m_pPlayer, m_pPlayerDistanceToCalibrate, m_fLerpTime,
       m_fCameraPosY)
CALLS(Camera_PlayerController, Init, Run)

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
