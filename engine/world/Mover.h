// Things that move: a walker against solid boxes, and a plain body.
#pragma once
#include "engine/core/Node.h"

namespace engine {

// An upright capsule that is moved by code and stops at solid boxes.
class Mover : public Component {
public:
    Vec3 centre;
    float radius = .5f, height = 2;
    bool grounded = false;
    Vec3 velocity;  // of the last move, a second

    void Move(Vec3 displacement);
};

// What code reads of a body: its speed. Still unless it is pushed.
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
