// Shapes that notice each other: hit boxes, bodies, portals, ground.
#pragma once
#include <tuple>

#include "engine/core/Node.h"

namespace engine {

// In every fixed step, each two shapes that touch call OnTriggerEnter, OnTriggerStay or OnTriggerExit of all components
// on both nodes, if at least one of the shapes is a trigger. When a shape is switched off, OnTriggerExit is not called.
// If it still touches the other shape when it is switched on again, OnTriggerEnter is called anew.
class Shape : public Component {
public:
    enum class Kind { Capsule, Sphere, Box } kind = Kind::Capsule;
    bool trigger = true;  // false: the shape is solid
    Vec3 centre;
    float radius = .5f, height = 1;  // the height of a capsule includes its round ends
    int axis = 1;                    // 0, 1, 2: a capsule stands along x, y, z
    Vec3 size{1, 1, 1};              // of a box

    void CopyFrom(const Shape& other);
    void OnEnabled() override;
    void OnDisabled() override;

    // The shape in the world: a line from `a` to `b` with the radius `round`, or a box around `a`.
    struct Placed {
        unsigned change = 0;  // grows whenever the place is computed anew
        bool box = false, upright = true;
        float round = 0;
        Vec3 a, b, half;
        Vec3 low, high;  // corners of the upright box around the shape
    };
    const Placed& Now();
    bool Touches(Shape& other);
    bool Has(Vec3 point);

private:
    friend class World;
    auto ShapeProperties() const { return std::tie(kind, trigger, centre, radius, height, axis, size); }
    void Place();
    // the shape's properties from which `placed` was computed
    std::tuple<Kind, bool, Vec3, float, float, int, Vec3> placedProperties;
    unsigned placedTransformVersion = ~0u;  // the version of the node's transform from which `placed` was computed
    Placed placed;
    int body = -1;
};

class World {
public:
    static inline Vec3 gravity{0, -9.81f, 0};  // not used by the engine: the game's code adds it itself
    // Shapes on layers that ignore each other never touch. A line in a .ui template gives a layer's name, its number,
    // and the names of the layers that it ignores:
    //   layer friends 9 friends
    static int Layer(const std::string& name);  // throws if no layer has this name
    static void Ignore(int layerA, int layerB, bool ignored = true);
    static bool DoLayersIgnoreEachOther(int layerA, int layerB);
    static void Step();  // called by the loop
    static void Start();
    static List<Shape*> SolidShapes();
    // Returns the node nearest to the viewer that takes touches at this point; null if there is none. Triggers count,
    // too.
    static Ref<Node> FindTouchableNodeAt(Vec3 point);

private:
    friend class Shape;
    static void Add(Shape& shape);
    static void Remove(Shape& shape);
};

}  // namespace engine
