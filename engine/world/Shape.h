// Shapes that notice each other: hit boxes, bodies, portals, ground.
#pragma once
#include <tuple>

#include "engine/core/Node.h"

namespace engine {

// Every fixed step, each pair of shapes that touch, at least one of them a trigger, tells all components on both
// nodes. Switching a shape or its node off tells nobody; switched on while it touches, it enters anew.
class Shape : public Component {
public:
    enum class Kind { Capsule, Sphere, Box } kind = Kind::Capsule;
    bool trigger = true;  // else solid
    Vec3 centre;
    float radius = .5f, height = 1;  // the height of a capsule includes its round ends
    int axis = 1;                    // along which a capsule stands: x, y, z
    Vec3 size{1, 1, 1};              // of a box

    void CopyFrom(const Shape& other);
    void OnEnabled() override;
    void OnDisabled() override;

    // Where it is now: the middle line between a and b, thickened by `round`, or a box around `a`.
    struct Placed {
        unsigned change = 0;  // grows each time that this is worked out anew
        bool box = false, upright = true;
        float round = 0;
        Vec3 a, b, half;
        Vec3 low, high;  // the room it takes
    };
    const Placed& Now();
    bool Touches(Shape& other);
    bool Has(Vec3 point);

private:
    friend class World;
    auto ShapeProperties() const { return std::tie(kind, trigger, centre, radius, height, axis, size); }
    void Place();
    std::tuple<Kind, bool, Vec3, float, float, int, Vec3>
        placedProperties;                   // what `placed` was worked out from: these, and
    unsigned placedTransformVersion = ~0u;  // the node's place, by its count of changes
    Placed placed;
    int body = -1;
};

class World {
public:
    static inline Vec3 gravity{0, -9.81f, 0};  // read by the game, which adds it itself
    // Layers that pass through each other. Template files name them: a number, then the layers it ignores.
    //   layer friends 9 friends
    static int Layer(const std::string& name);  // fails for an unknown one
    static void Ignore(int layerA, int layerB, bool ignored = true);
    static bool Ignores(int layerA, int layerB);
    static void Step();  // called by the loop
    static void Start();
    static List<Shape*> SolidShapes();
    static Ref<Node> TouchableAt(Vec3 point);  // the nearest to the viewer that takes touches, triggers included

private:
    friend class Shape;
    static void Add(Shape& shape);
    static void Remove(Shape& shape);
};

}  // namespace engine
