#include "engine/world/Mover.h"

#include "engine/core/Time.h"
#include "engine/world/Shape.h"

namespace engine {

FIELDS(Mover, Component, centre, radius, height)
FIELDS(Body, Component, mass, drag, freezeX, freezeY, freezeZ)

void Mover::Move(Vec3 displacement) {
    Vec3 start = node->Position(), scale = node->LocalScale();
    Vec3 half{radius * std::fabs(scale.x), std::max(height / 2, radius) * std::fabs(scale.y),
              radius * std::fabs(scale.x)};
    Vec3 at = start + node->World().Turn(centre);
    grounded = false;
    auto solids = World::Solids();
    // One way after the other, so that a wall does not stop a fall.
    for (float Vec3::*way : {&Vec3::x, &Vec3::z, &Vec3::y}) {
        at.*way += displacement.*way;
        for (Shape* solid : solids) {
            const Shape::Placed& box = solid->Now();
            if (!box.box || solid->node == node) continue;
            bool inside = true;
            for (float Vec3::*side : {&Vec3::x, &Vec3::y, &Vec3::z})
                inside &= std::fabs(at.*side - box.a.*side) < half.*side + box.half.*side - 1e-4f;
            if (!inside) continue;
            bool above = displacement.*way < 0 || (displacement.*way == 0 && at.*way > box.a.*way);
            at.*way = above ? box.a.*way + box.half.*way + half.*way : box.a.*way - box.half.*way - half.*way;
            grounded |= way == &Vec3::y && above;
        }
    }
    Vec3 moved = at - node->World().Turn(centre) - start;
    node->SetPosition(start + moved);
    velocity = moved * (1 / Time::fixedDelta);
}

void Body::CopyFrom(const Body& other) {
    mass = other.mass, drag = other.drag, freezeX = other.freezeX, freezeY = other.freezeY, freezeZ = other.freezeZ;
}

void Body::OnFixed() {
    if (velocity == Vec3()) return;
    if (freezeX) velocity.x = 0;
    if (freezeY) velocity.y = 0;
    if (freezeZ) velocity.z = 0;
    node->SetPosition(node->Position() + velocity * Time::fixedDelta);
    velocity = velocity * Clamp01(1 - drag * Time::fixedDelta);
    if (velocity.Length() < .001f) velocity = {};
}

}  // namespace engine
