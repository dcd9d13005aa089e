// Effects for a camera: it shakes, or zooms in and out.
#pragma once
#include "game/core/Game.h"

class CameraEffect : public Component {
public:
    void Shake(float intensity);
    // Zooms in until the stage is cleared, then zooms out again.
    void ZoomSkill(float zoomFrom, float zoomTo, float zoomSpeedIn, float zoomSpeedOut);
    void OnFrame() override;

private:
    void UpdateShake();
    void UpdateZoom();
    bool isShake = false, isZoomSkill = false, isStopCamZoom = false;
    float ShakeIntensity = 0, zoomFrom = 0, zoomTo = 0, zoomSpeedIn = 0, zoomSpeedOut = 0, elapsed = 0;
    Vec3 OriginalPos;
};
