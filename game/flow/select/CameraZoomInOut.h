// Two fingers that part bring hair and face of a new character near; fingers that close take them back.
#pragma once
#include "game/core/Game.h"

class CameraZoomInOut : public Component {  // on what holds the figures
public:
    Ref<Node> CustomizingPanel, arrowLeft, arrowRight;
    void OnFrame() override;

private:
    void Show(bool near);
    float touchesPrevPosDifference = 0, touchesCurPosDifference = 0;
    bool isZoomedIn = false;
    Vec3 place;
};
