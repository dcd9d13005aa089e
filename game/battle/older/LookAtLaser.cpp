// Turns a ray towards its target.
#include "game/core/Game.h"

class LookAtLaser : public Component {
public:
    Ref<Node> target;

    void OnFrame() override {
        if (!target) return;
        Vec3 way = target->Position() - node->Position();
        node->SetLocalRotation({0, 0, std::atan2(way.y, way.x) * 180 / 3.14159265f});
    }
};
FIELDS(LookAtLaser, Component, target)
