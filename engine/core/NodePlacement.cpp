// Where a node stands, and how large a widget is.
#include "engine/core/Node.h"
#include "engine/core/Updates.h"

namespace engine {

constexpr float degreesPerRadian = 57.29578f;

Affine Affine::Inverse() const {
    float det = x.x * (y.y * z.z - z.y * y.z) - y.x * (x.y * z.z - z.y * x.z) + z.x * (x.y * y.z - y.y * x.z);
    if (det == 0) return {{}, {}, {}, {}};  // a scale is 0, so there is no inverse
    float f = 1 / det;
    Affine i;
    i.x = Vec3(y.y * z.z - z.y * y.z, z.y * x.z - x.y * z.z, x.y * y.z - y.y * x.z) * f;
    i.y = Vec3(z.x * y.z - y.x * z.z, x.x * z.z - z.x * x.z, y.x * x.z - x.x * y.z) * f;
    i.z = Vec3(y.x * z.y - z.x * y.y, z.x * x.y - x.x * z.y, x.x * y.y - y.x * x.y) * f;
    i.t = i.Turn(t) * -1;
    return i;
}

static Affine LocalTransform(Vec3 position, Vec3 degrees, Vec3 scale) {
    Affine a{{scale.x, 0, 0}, {0, scale.y, 0}, {0, 0, scale.z}, position};
    auto turn = [&](float angle, float Vec3::*from, float Vec3::*to) {  // turns from one axis towards another
        if (angle == 0) return;
        float s = std::sin(angle / degreesPerRadian), c = std::cos(angle / degreesPerRadian);
        for (Vec3* axis : {&a.x, &a.y, &a.z}) {
            float p = axis->*from, q = axis->*to;
            axis->*from = p * c - q * s;
            axis->*to = p * s + q * c;
        }
    };
    turn(degrees.z, &Vec3::x, &Vec3::y);
    turn(degrees.x, &Vec3::y, &Vec3::z);
    turn(degrees.y, &Vec3::z, &Vec3::x);
    return a;
}

const Affine& Node::World() const {
    if (!moved) return world;
    Vec3 at = LocalPosition();
    if (!parent)
        world = LocalTransform(at, rotation, scale);
    else if (const Affine& above = parent->World(); rotation == Vec3())  // most nodes are not turned
        world = {above.x * scale.x, above.y * scale.y, above.z * scale.z, above * at};
    else
        world = above * LocalTransform(at, rotation, scale);
    flat = {world.x.x, world.x.y, world.y.x, world.y.y, world.t.x, world.t.y};
    depth = world.t.z;
    moved = false;
    return world;
}

void Node::MarkMoved(bool resized) const {
    const_cast<Node*>(this)->placementVersion++;
    if (resized) isLaidOut = false;
    bool isAllBelowMarked = moved && !resized;
    if (isAllBelowMarked) return;
    moved = true;
    for (Node* child : children)
        if (resized || !child->moved) child->MarkMoved(resized && child->isWidget);
}

Vec3 Node::DrawnPosition() const {
    const Node* part = this;
    while (!Updates::IsDrawnSeparately(*part)) part = part->parent;
    return Position() + part->drawnAside;
}

void Node::SetPosition(Vec3 to) { SetLocalPosition(parent ? parent->ToLocal(to) : to); }

void Node::SetLocalRotation(Vec3 degrees) {
    if (degrees == rotation) return;
    rotation = degrees;
    MarkMoved();
}

void Node::SetLocalScale(Vec3 to) {
    if (to == scale) return;
    scale = to;
    MarkMoved();
}

// Returns the point that a widget's anchoredPosition counts from, relative to the parent's pivot.
static Vec2 AnchorPoint(const Placement& rect, const Node* parent) {
    if (!parent || !parent->IsWidget()) return {};
    Vec2 size = parent->Size(), pivot = parent->Rect().pivot;
    return {size.x * (rect.anchorMin.x + (rect.anchorMax.x - rect.anchorMin.x) * rect.pivot.x - pivot.x),
            size.y * (rect.anchorMin.y + (rect.anchorMax.y - rect.anchorMin.y) * rect.pivot.y - pivot.y)};
}

void Node::LayOut() const {
    const Placement& r = Rect();
    size = r.sizeDelta;
    if (Vec2 stretch = r.anchorMax - r.anchorMin; stretch != Vec2() && parent && parent->rect) {
        Vec2 above = parent->Size();
        size = {size.x + stretch.x * above.x, size.y + stretch.y * above.y};
    }
    box = {-r.pivot.x * size.x, -r.pivot.y * size.y, (1 - r.pivot.x) * size.x, (1 - r.pivot.y) * size.y};
    Vec2 at = AnchorPoint(r, parent) + r.anchoredPosition;
    position = {at.x, at.y, position.z};
    isLaidOut = true;
}

Vec3 Node::LocalPosition() const {
    if (isWidget && !isLaidOut) LayOut();
    return position;
}

void Node::SetLocalPosition(Vec3 to) {
    if (rect) {
        rect->anchoredPosition = to.XY() - AnchorPoint(*rect, parent);
        isLaidOut = false;
    } else if (to == position)
        return;
    position = to;
    MarkMoved();
}

const Placement& Node::Rect() const {
    if (!rect) Fail(name + " is no widget");
    return *rect;
}

void Node::SetRect(const Placement& placement) {
    if (rect)
        *rect = placement;
    else {
        rect = std::make_unique<Placement>(placement);
        isWidget = true;
    }
    constexpr bool resized = true;
    MarkMoved(resized);
}

void Node::SetAnchoredPosition(Vec2 at) {
    Placement placement = Rect();
    if (at == placement.anchoredPosition) return;
    placement.anchoredPosition = at;
    SetRect(placement);
}

Vec2 Node::Size() const {
    if (!isLaidOut) LayOut();
    return size;
}

void Node::SetSize(Vec2 to) {
    Placement placement = Rect();
    placement.sizeDelta = placement.sizeDelta + (to - Size());
    SetRect(placement);
}

const Box& Node::LocalBox() const {
    Size();
    return box;
}

}  // namespace engine
