// Makes the main camera follow a player's figure. Scenes that use it call `Init` and `Run`.
#pragma once
#include "game/core/Game.h"

class Camera_PlayerController : public Component {
public:
    Ref<Node> m_pCameraParent;
    Ref<SkeletonAnimation> m_pPlayer;
    float m_pPlayerDistanceToCalibrate = 5, m_fLerpTime = 2, m_fCameraPosY = -1;
    Vec3 m_v3MainCameraPos{0, 3.5f, 0};

    void Link(Ref<Node> cameraParent, Ref<SkeletonAnimation> player) {
        m_pCameraParent = cameraParent;
        m_pPlayer = player;
    }
    void Init();
    void Run();
};
