// An object of a scene: a place in the tree, and components that give it behaviour.
#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/ClassInfo.h"
#include "engine/core/Component.h"
#include "engine/core/Math.h"
#include "engine/core/Scenes.h"

namespace engine {

// A 3D transform: x, y and z turn and scale a point, t moves it.
struct Affine {
    Vec3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, t{};
    Vec3 operator*(Vec3 p) const { return x * p.x + y * p.y + z * p.z + t; }
    Vec3 Turn(Vec3 way) const { return x * way.x + y * way.y + z * way.z; }
    Affine operator*(const Affine& o) const { return {Turn(o.x), Turn(o.y), Turn(o.z), *this * o.t}; }
    Affine Inverse() const;
};

// A widget's place in its parent. The anchors are fractions of the parent's box and mark an area in it. The widget is
// as large as this area plus sizeDelta. anchoredPosition is the position of its pivot, counted from the same pivot of
// the area.
struct Placement {
    Vec2 anchorMin{.5f, .5f}, anchorMax{.5f, .5f}, pivot{.5f, .5f}, anchoredPosition, sizeDelta{100, 100};
};

class alignas(64) Node final : public Object {
    // The order of these fields is for the processor's cache, which reads 64 bytes at once. First comes what is read
    // for every node in each frame.
    mutable bool moved = true;  // `world` must be calculated again
    bool activeSelf = true, active = false, isWidget = false;
    bool kept : 1 = false, apart : 1 = false;
    // Set by `Destroy`, which destroys the node at the end of the frame; and when that begins, for its whole tree.
    bool destructionRequested : 1 = false, destructionBegun : 1 = false;
    mutable bool isLaidOut : 1 = false;  // a widget's `box`, `size` and `position` are right

public:
    std::int8_t layer = 0;
    unsigned placementVersion = 0;  // grows when the node's place or size in the world may have changed

private:
    mutable Flat flat;  // `world` without z; `depth` is its z
    mutable float depth = 0;
    // Then what is needed when a node moves.
    Node* parent = nullptr;
    List<Node*> children;
    mutable Vec3 position;
    Vec3 scale{1, 1, 1};

public:
    Vec2 drawnAside;  // how far from its place it is only drawn, with all below it, if it is drawn separately

private:
    mutable Affine world;
    Vec3 rotation;
    std::vector<std::unique_ptr<Component>> components;
    std::unique_ptr<Placement> rect;
    mutable Box box;
    mutable Vec2 size;

public:
    // Creates a node below the parent. Without a parent it is a root of the active scene.
    static Ref<Node> Create(std::string name = "", Ref<Node> parent = {});
    ~Node() override;

    std::string name;
    const int id;

    const std::string& Tag() const;
    void SetTag(std::string_view tag);

    bool IsActiveIgnoringParents() const { return activeSelf; }
    bool Active() const { return active; }  // this node and all above it are switched on
    void SetActive(bool on);

    // --- The tree
    Ref<Node> Parent() const { return parent; }
    // Without a parent it becomes a root of the active scene.
    void SetParent(Ref<Node> parent, bool keepWorldTransform = true);
    int ChildCount() const { return int(children.size()); }
    Ref<Node> Child(int index) const { return children[index]; }
    const List<Node*>& Children() const { return children; }  // for the engine's own loops
    int SiblingIndex() const;
    void SetSiblingIndex(int index);  // an index outside the list means the first or last position
    void MakeFirstSibling() { SetSiblingIndex(0); }
    void MakeLastSibling() { SetSiblingIndex(1 << 30); }
    // Finds a node by its path below this one, like "Board/Ground". Inactive nodes are found, too.
    Ref<Node> Find(std::string_view path) const;
    Ref<Node> FindInTree(std::string_view name) const;  // this node, or the first of that name below it, depth first
    Ref<Node> Root();

    // --- Find among active objects of all loaded scenes
    static Ref<Node> FindActive(std::string_view nameOrPath);  // NodePaths.h explains the paths
    static Ref<Node> FindTagged(std::string_view tag);
    static List<Ref<Node>> FindAllTagged(std::string_view tag);  // in order of creation

    // --- Place
    Vec3 LocalPosition() const;
    void SetLocalPosition(Vec3 position);
    Vec3 Position() const {
        if (moved) World();
        return {flat.x, flat.y, depth};
    }
    void SetPosition(Vec3 position);
    Vec3 LocalRotation() const { return rotation; }  // degrees about x, y, z
    void SetLocalRotation(Vec3 degrees);
    Vec3 LocalScale() const { return scale; }
    void SetLocalScale(Vec3 scale);
    const Affine& World() const;
    const Flat& WorldTransform2D() const {  // `World()` without z, as drawing uses it
        if (moved) World();
        return flat;
    }
    Vec3 ToWorld(Vec3 local) const { return World() * local; }
    Vec3 ToLocal(Vec3 world) const { return World().Inverse() * world; }
    Vec3 DrawnPosition() const;  // its position with `drawnAside`

    // --- Place of a widget. Sizes and positions are calculated when they are read, so each change counts at once.
    bool IsWidget() const { return isWidget; }
    const Placement& Rect() const;
    void SetRect(const Placement& placement);  // makes this node a widget
    Vec2 Size() const;                         // in the node's own units
    void SetSize(Vec2 to);                     // keeps the anchors
    const Box& LocalBox() const;               // measured from the pivot
    Vec2 AnchoredPosition() const { return Rect().anchoredPosition; }
    void SetAnchoredPosition(Vec2 position);
    // For an object in the world that often changes what it shows: SceneView, which draws the scene, then checks only
    // this object again, not the whole tree around it. Such objects are drawn in the order in which they joined the
    // tree if their sorting layer, order and depth are equal.
    void MarkDrawnSeparately();
    // grows when any node or component is added, removed, reordered or switched on or off
    static inline unsigned structureVersion = 0;

    // --- Components
    template <class T>
    Ref<T> Add() {
        return Ref<T>(static_cast<T*>(AddComponent(classInfo<T>)));
    }
    Ref<Component> Add(std::string_view className);  // throws if there is no class of that name
    template <class T>
    Ref<T> Get() const {  // the first component of class T or a class derived from it; empty if there is none
        for (auto& component : components)
            if (T* found = Cast<T>(component.get())) return found;
        return {};
    }
    template <class T>
    Ref<T> GetOrAdd() {
        Ref<T> found = Get<T>();
        return found ? found : Add<T>();
    }
    template <class T>
    Ref<T> GetInChildren(bool inactiveToo = false) const {  // looks at this node itself first
        if (!inactiveToo && !active) return {};
        if (Ref<T> found = Get<T>()) return found;
        for (Node* child : children)
            if (Ref<T> found = child->GetInChildren<T>(inactiveToo)) return found;
        return {};
    }
    template <class T>
    Ref<T> GetInParents() const {  // looks at this node itself first
        for (const Node* at = this; at; at = at->parent)
            if (Ref<T> found = at->Get<T>()) return found;
        return {};
    }
    template <class T>
    List<Ref<T>> GetAll() const {
        List<Ref<T>> all;
        Collect(all);
        return all;
    }
    template <class T>
    List<Ref<T>> GetAllInChildren(bool inactiveToo = false) const {
        List<Ref<T>> all;
        if (inactiveToo || active) CollectInTree(all, inactiveToo);
        return all;
    }
    const std::vector<std::unique_ptr<Component>>& Components() const { return components; }
    template <class T>
    static Ref<T> FindComponent();  // the first on an active node
    template <class T>
    static List<Ref<T>> FindComponents(bool inactiveToo = false);

    // --- Copying and destroying
    // Returns a copy of this node and all below it, named "<name>(Clone)". Its components keep only the fields that
    // FIELDS lines list. References to objects of the tree then refer to their copies; all others stay as they are.
    Ref<Node> Copy(Ref<Node> parent = {}) const;
    // Makes the holder's children roots of the active scene and destroys the holder, which must be inactive. So
    // OnCreated runs only when all children are there.
    static void Release(Ref<Node> holder);
    void Destroy();  // destroys it at the end of the frame; from now on every Ref to it tests false
    // Destroys it at once, with OnDisabled and OnDestroyed. A function of it that is running can still finish.
    void DestroyNow();
    void KeepAcrossScenes();
    bool IsKeptAcrossScenes() const { return kept; }

private:
    friend class Component;
    friend class Scenes;
    friend struct Updates;
    explicit Node(std::string name);
    Component* AddComponent(const ClassInfo& info);
    template <class T>
    static T* Cast(Component* component) {
        if (!component || !component->Alive()) return nullptr;
        // FIELDS lines name the base classes, which is quicker to check than dynamic_cast.
        const ClassInfo* info = component->info;
        for (; info->base && info != &classInfo<T>; info = info->base) {
        }
        if (info == &classInfo<T>) return static_cast<T*>(component);
        if (info == &classInfo<Component> && classInfo<T>.base) return nullptr;
        return dynamic_cast<T*>(component);
    }
    template <class T>
    void Collect(List<Ref<T>>& all) const {
        for (auto& component : components)
            if (T* found = Cast<T>(component.get())) all.push_back(found);
    }
    template <class T>
    void CollectInTree(List<Ref<T>>& all, bool inactiveToo) const {
        Collect(all);
        for (Node* child : children)
            if (inactiveToo || child->active) child->CollectInTree(all, inactiveToo);
    }
    Node* CopyTree() const;
    void RemapReferencesToCopies() const;
    void Attach(Node* newParent);
    void Detach();
    void Activate(bool on);
    void SetTreeActive(bool on, std::vector<Ref<Node>>& changed);
    static void RunActivationCallbacks(std::vector<Ref<Node>>& changed, std::size_t firstIndex);
    void SetTreeAlive(bool alive);  // for this node, its components and all below
    // This node's place changed: all below must be calculated again. `resized`: its size as a widget changed, too, and
    // with it perhaps the layout of the widgets in it.
    void MarkMoved(bool resized = false) const;
    void LayOut() const;
    void MarkDestroyed();
    void Disable();
    void CallOnDestroyed();

    List<Node*>* siblings = nullptr;  // the list that holds this node: its parent's, or a scene's roots
    int tag = 0;
    unsigned joined = 0;  // its rank in the drawing order of roots and separately drawn nodes
};

template <class T>
List<Ref<T>> Node::FindComponents(bool inactiveToo) {
    List<Ref<T>> all;
    for (auto& root : Scenes::Roots())
        if (inactiveToo || root->active) root->CollectInTree(all, inactiveToo);
    return all;
}

template <class T>
Ref<T> Node::FindComponent() {
    for (auto& root : Scenes::Roots())
        if (Ref<T> found = root->GetInChildren<T>()) return found;
    return {};
}

}  // namespace engine
