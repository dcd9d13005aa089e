// Components that move their node: a walker that stops at solid boxes, and a body that nothing stops.
#pragma once
#include "engine/core/Node.h"

namespace engine {

// An upright capsule that is moved by code and stops at solid boxes.
class Mover : public Component {
public:
    Vec3 centre;
    float radius = .5f, height = 2;
    bool grounded = false;
    Vec3 velocity;  // of the last move, in units a second

    void Move(Vec3 displacement);
};

// Moves with its velocity, without gravity or collisions. It stands still until it is pushed, or code sets the
// velocity.
class Body : public Component {
public:
    Vec3 velocity;
    float mass = 1, drag = 0;
    bool freezeX = false, freezeY = false, freezeZ = false;

    void Push(Vec3 impulse) { velocity += impulse * (1 / std::max(mass, .001f)); }
    void CopyFrom(const Body& other);
    void OnFixedStep() override;
};

}  // namespace engine
