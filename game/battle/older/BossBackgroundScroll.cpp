// Shifts the layers of a boss's scene to the sides, up and down, farther layers more than near ones. The scene's
// animation clips and buttons call its functions.
#include "game/core/Game.h"

class BossBackgroundScroll : public Component {
public:
    Ref<Node> backLayer, thirdLayer, secondLayer, firstLayer, frontLayer;
    float backValue = 0, thirdValue = 0, secondValue = 0, firstValue = 0, frontValue = 0;

    void BackgroundUpMove(float multiplier) { Move({0, multiplier}, .7f, .55f, .4f, 0); }
    void BackgroundDownMove(float multiplier) { Move({0, -multiplier}, .7f, .55f, .4f, 0); }
    void BackgroundRightMove(float multiplier) { Move({multiplier, 0}, .4f, .16f, .1f, -.2f); }
    void BackgroundLeftMove(float multiplier) { Move({-multiplier, 0}, .4f, .16f, .1f, -.2f); }

private:
    void Move(Vec3 by, float back, float third, float second, float front) {
        const std::pair<Ref<Node>, float> layers[] = {
            {backLayer, back}, {thirdLayer, third}, {secondLayer, second}, {frontLayer, front}};
        for (auto& [layer, share] : layers)
            if (layer) layer->SetLocalPosition(layer->LocalPosition() + by * share);
    }
};
FIELDS(BossBackgroundScroll, Component, backLayer, thirdLayer, secondLayer, firstLayer, frontLayer, backValue,
       thirdValue, secondValue, firstValue, frontValue)
CALLS(BossBackgroundScroll, BackgroundUpMove, BackgroundDownMove, BackgroundRightMove, BackgroundLeftMove)
