#include "engine/world/Mover.h"

#include "engine/core/Time.h"
#include "engine/world/Shape.h"

namespace engine {

FIELDS(Mover, Component, centre, radius, height)
FIELDS(Body, Component, mass, drag, freezeX, freezeY, freezeZ)

void Mover::Move(Vec3 displacement) {
    const Affine place = node->World();
    const Vec3 shift = place.Turn(centre);
    float wide = radius * std::max(place.x.Length(), place.z.Length());
    const Vec3 half{wide, std::max(height / 2 * place.y.Length(), wide), wide};
    Vec3 at = place.t + shift;
    std::vector<Shape::Placed> boxes;
    for (Shape* solid : World::SolidShapes())
        if (solid->node != node && !World::DoLayersIgnoreEachOther(node->layer, solid->node->layer))
            boxes.push_back(solid->Now());

    constexpr float skin = 1e-3f;  // who is no deeper in a box than this only touches it
    // The distance between their middles at which walker and box touch.
    auto gap = [&](const Shape::Placed& box, float Vec3::*way) { return half.*way + box.half.*way; };
    // How far the walker is inside the box; below 0: outside.
    auto depth = [&](const Shape::Placed& box, float Vec3::*way) {
        return gap(box, way) - std::fabs(at.*way - box.a.*way);
    };
    grounded = false;
    // The walker may already be inside a box, because walls move and code may put a walker anywhere. First move it out
    // along x or y, whichever way is shorter.
    for (auto& box : boxes) {
        if (depth(box, &Vec3::x) <= skin || depth(box, &Vec3::y) <= skin || depth(box, &Vec3::z) <= skin) continue;
        auto way = depth(box, &Vec3::x) < depth(box, &Vec3::y) ? &Vec3::x : &Vec3::y;
        bool beyond = at.*way >= box.a.*way;
        at.*way = box.a.*way + (beyond ? gap(box, way) : -gap(box, way));
        bool standsOnIt = way == &Vec3::y && beyond && displacement.y <= 0;
        grounded |= standsOnIt;
    }
    // Moves along one axis after the other, so that a wall does not stop a fall.
    for (float Vec3::*way : {&Vec3::x, &Vec3::z, &Vec3::y}) {
        float from = at.*way, to = from + displacement.*way;
        for (auto& box : boxes) {
            bool passesBeside = false;
            for (float Vec3::*side : {&Vec3::x, &Vec3::y, &Vec3::z})
                passesBeside |= side != way && depth(box, side) <= skin;
            if (passesBeside) continue;
            float low = box.a.*way - gap(box, way), high = box.a.*way + gap(box, way);
            if (from <= low + skin && to > low)
                to = low;
            else if (from >= high - skin && to < high) {
                to = high;
                grounded |= way == &Vec3::y;
            }
        }
        at.*way = to;
    }
    Vec3 moved = at - shift - place.t;
    node->SetPosition(place.t + moved);
    velocity = moved * (1 / Time::fixedStepSeconds);
}

void Body::CopyFrom(const Body& other) {
    mass = other.mass;
    drag = other.drag;
    freezeX = other.freezeX;
    freezeY = other.freezeY;
    freezeZ = other.freezeZ;
}

void Body::OnFixedStep() {
    if (velocity == Vec3()) return;
    if (freezeX) velocity.x = 0;
    if (freezeY) velocity.y = 0;
    if (freezeZ) velocity.z = 0;
    node->SetPosition(node->Position() + velocity * Time::fixedStepSeconds);
    velocity = velocity * Clamp01(1 - drag * Time::fixedStepSeconds);
    if (velocity.Length() < .001f) velocity = {};
}

}  // namespace engine
