#include "game/battle/player/PlayerController_CameraManager.h"

#include "game/battle/player/PlayerController.h"

FIELDS(PlayerController_CameraManager, Component)

void PlayerController_Camera::Init(PlayerController& who) {}
void PlayerController_Camera::Run(PlayerController& who) {}
std::unique_ptr<PlayerController_Camera> PlayerController_Camera::GetPosType() {
    return std::make_unique<PlayerController_Camera>();
}

void PlayerController_CameraManager::Init(PlayerController& who) {
    m_pCamera = PlayerController_Camera::GetPosType();
    m_pCamera->Init(who);
}
void PlayerController_CameraManager::Run(PlayerController& who) { m_pCamera->Run(who); }
