// Zooms in on a new character's hair and face when two fingers move apart, and out when they move together.
#pragma once
#include "game/core/Game.h"

class CameraZoomInOut : public Component {  // on the node that holds the figures
public:
    Ref<Node> CustomizingPanel, arrowLeft, arrowRight;
    void OnFrame() override;

private:
    void SetZoomedIn(bool near);
    float touchesPrevPosDifference = 0, touchesCurPosDifference = 0;
    bool isZoomedIn = false;
    Vec3 place;
};
