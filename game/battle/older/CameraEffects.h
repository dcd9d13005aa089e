// Cameras by themselves, for scenes that want them: one that shakes and draws near, one that follows, one that two
// fingers open.
#pragma once
#include "game/core/Game.h"

namespace engine {
class Camera;
class Canvas;
}  // namespace engine

class CameraEffect : public Component {
public:
    void Shake(float intensity);
    void ZoomSkill(float zoomFrom, float zoomTo, float zoomSpeedIn, float zoomSpeedOut);  // out again after the clear
    void OnFrame() override;

private:
    void RunShake();
    void RunZoom();
    bool isShake = false, isZoomSkill = false, isStopCamZoom = false;
    float ShakeIntensity = 0, zoomFrom = 0, zoomTo = 0, zoomSpeedIn = 0, zoomSpeedOut = 0, elapsed = 0;
    Vec3 OriginalPos;
};

class Camera_PlayerController : public Component {
public:
    Ref<Node> m_pCameraParent;
    Ref<SkeletonAnimation> m_pPlayer;
    float m_pPlayerDistanceToCalibrate = 5, m_fLerpTime = 2, m_fCameraPosY = -1;
    Vec3 m_v3MainCameraPos{0, 3.5f, 0};

    void Link(Ref<Node> cameraParent, Ref<SkeletonAnimation> player) {
        m_pCameraParent = cameraParent, m_pPlayer = player;
    }
    void Init();
    void Run();
};
