#include "engine/world/Mover.h"

#include "engine/core/Time.h"
#include "engine/world/Shape.h"

namespace engine {

FIELDS(Mover, Component, centre, radius, height)
FIELDS(Body, Component, mass, drag, freezeX, freezeY, freezeZ)

namespace {

using Axis = float Vec3::*;

// The upright box that a mover fills.
struct Walker {
    Vec3 at, half;  // its middle, and half of its size
    bool grounded = false;

    // The distance between the middles of walker and box at which they touch.
    float Gap(const Shape::Placed& box, Axis way) const { return half.*way + box.half.*way; }
    // How far the walker is inside the box; below 0: outside.
    float Depth(const Shape::Placed& box, Axis way) const { return Gap(box, way) - std::fabs(at.*way - box.a.*way); }
    bool IsBeside(const Shape::Placed& box, Axis way) const { return Depth(box, way) <= skin; }

    // If the walker is inside the box, moves it out along x or y, whichever way is shorter.
    void Leave(const Shape::Placed& box, bool mayLand) {
        if (IsBeside(box, &Vec3::x) || IsBeside(box, &Vec3::y) || IsBeside(box, &Vec3::z)) return;
        Axis way = Depth(box, &Vec3::x) < Depth(box, &Vec3::y) ? &Vec3::x : &Vec3::y;
        bool beyond = at.*way >= box.a.*way;
        at.*way = box.a.*way + (beyond ? Gap(box, way) : -Gap(box, way));
        bool standsOnIt = way == &Vec3::y && beyond && mayLand;
        grounded |= standsOnIt;
    }

    // Moves the walker along one axis, up to the first box in its way.
    void MoveAlong(Axis way, float distance, const std::vector<Shape::Placed>& boxes) {
        float from = at.*way, to = from + distance;
        for (auto& box : boxes) {
            bool passesBeside = false;
            for (Axis side : {&Vec3::x, &Vec3::y, &Vec3::z}) passesBeside |= side != way && IsBeside(box, side);
            if (passesBeside) continue;
            float low = box.a.*way - Gap(box, way), high = box.a.*way + Gap(box, way);
            if (from <= low + skin && to > low)
                to = low;
            else if (from >= high - skin && to < high) {
                to = high;
                grounded |= way == &Vec3::y;
            }
        }
        at.*way = to;
    }

private:
    static constexpr float skin = 1e-3f;  // who is no deeper in a box than this only touches it
};

}  // namespace

void Mover::Move(Vec3 displacement) {
    const Affine place = node->World();
    const Vec3 shift = place.Turn(centre);
    float wide = radius * std::max(place.x.Length(), place.z.Length());
    const Vec3 half{wide, std::max(height / 2 * place.y.Length(), wide), wide};
    std::vector<Shape::Placed> boxes;
    for (Shape* solid : World::SolidShapes())
        if (solid->node != node && !World::DoLayersIgnoreEachOther(node->layer, solid->node->layer))
            boxes.push_back(solid->Now());

    Walker walker{place.t + shift, half};
    // Walls move, and code may put a walker anywhere, so it may already be inside a box.
    for (auto& box : boxes) walker.Leave(box, displacement.y <= 0);
    // Moves along one axis after the other, so that a wall does not stop a fall.
    for (Axis way : {&Vec3::x, &Vec3::z, &Vec3::y}) walker.MoveAlong(way, displacement.*way, boxes);
    grounded = walker.grounded;
    Vec3 moved = walker.at - shift - place.t;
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
