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

// Position, turn and size in the world as one step: three columns and a shift.
struct Affine {
    Vec3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, t{};
    Vec3 operator*(Vec3 p) const { return x * p.x + y * p.y + z * p.z + t; }
    Vec3 Turn(Vec3 way) const { return x * way.x + y * way.y + z * way.z; }
    Affine operator*(const Affine& o) const { return {Turn(o.x), Turn(o.y), Turn(o.z), *this * o.t}; }
    Affine Inverse() const;
};

// Where a widget lies in its parent: the corners follow the anchors (fractions of the parent), shifted.
struct Placement {
    Vec2 anchorMin{.5f, .5f}, anchorMax{.5f, .5f}, pivot{.5f, .5f}, anchoredPosition, sizeDelta{100, 100};
};

class alignas(64) Node final : public Object {
    // What each frame asks of every node comes first: it lies in one of the processor's lines then.
    mutable bool moved = true;  // its place in the world is to be worked out again
    bool activeSelf = true, active = false, isWidget = false;
    bool kept : 1 = false, gone : 1 = false, destroyed : 1 = false, apart : 1 = false;

public:
    std::int8_t layer = 0;
    unsigned placementVersion = 0;  // grows when its place or size changes

private:
    mutable Flat flat;  // `world` as it is seen from the side, and how far away
    mutable float depth = 0;
    std::vector<std::unique_ptr<Component>> components;
    mutable Box box;
    mutable Vec2 size;
    mutable unsigned cachedSizeVersion = ~0u;  // `placed` when these two were worked out
    Node* parent = nullptr;
    mutable Affine world;
    std::unique_ptr<Placement> rect;
    Vec3 position, rotation, scale{1, 1, 1};

public:
    // Below the parent, or at the root of the active scene.
    static Ref<Node> Create(std::string name = "", Ref<Node> parent = {});
    ~Node() override;

    std::string name;
    const int id;

    const std::string& Tag() const;
    void SetTag(std::string_view tag);

    bool ActiveSelf() const { return activeSelf; }
    bool Active() const { return active; }  // with all above it
    void SetActive(bool on);

    // --- The tree
    Ref<Node> Parent() const { return parent; }
    void SetParent(Ref<Node> parent, bool keepWorldTransform = true);  // none: a root of the active scene
    int ChildCount() const { return int(children.size()); }
    Ref<Node> Child(int index) const { return children[index]; }
    const List<Node*>& Children() const { return children; }  // for the engine's own loops
    int SiblingIndex() const;
    void SetSiblingIndex(int index);  // clamped
    void SetFirstSibling() { SetSiblingIndex(0); }
    void SetLastSibling() { SetSiblingIndex(1 << 30); }
    Ref<Node> Find(std::string_view path) const;      // "Buttons/BossRaid" below this one, inactive included
    Ref<Node> FindDeep(std::string_view name) const;  // self first, depth first
    Ref<Node> Root();

    // --- Find among active objects of all loaded scenes
    static Ref<Node> FindActive(std::string_view nameOrPath);  // a name, or a path from a root: "/UiRoot/Panel/Button"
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
    const Flat& WorldTransform2D() const {  // as all is drawn
        if (moved) World();
        return flat;
    }
    Vec3 ToWorld(Vec3 local) const { return World() * local; }
    Vec3 ToLocal(Vec3 world) const { return World().Inverse() * world; }

    // --- Place of a widget; every one of these is right in the frame in which it is set
    bool IsWidget() const { return isWidget; }
    const Placement& Rect() const;
    void SetRect(const Placement& placement);  // makes this node a widget
    Vec2 Size() const;                         // width and height in own units
    void SetSize(Vec2 to);                     // keeps the anchors
    const Box& LocalBox() const;               // around the pivot
    Vec2 AnchoredPosition() const { return Rect().anchoredPosition; }
    void SetAnchoredPosition(Vec2 position);
    // For something in the world that often changes what it shows: the view looks at it alone then, not at the whole
    // tree around it. Among its equals in the drawing order it then stands by when it came, not by its place in the
    // tree.
    void DrawSeparately();
    static inline unsigned structureVersion =
        0;  // grows when anything is added, removed, reordered or switched anywhere

    // --- Components
    template <class T>
    Ref<T> Add() {
        return Ref<T>(static_cast<T*>(AddComponent(classInfo<T>)));
    }
    Ref<Component> Add(std::string_view className);  // fails for an unknown name
    template <class T>
    Ref<T> Get() const {  // of this class or one built on it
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
    Ref<T> GetInChildren(bool inactiveToo = false) const {  // self first
        if (!inactiveToo && !active) return {};
        if (Ref<T> found = Get<T>()) return found;
        for (Node* child : children)
            if (Ref<T> found = child->GetInChildren<T>(inactiveToo)) return found;
        return {};
    }
    template <class T>
    Ref<T> GetInParents() const {  // self first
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
        if (inactiveToo || active) CollectDeep(all, inactiveToo);
        return all;
    }
    const std::vector<std::unique_ptr<Component>>& Components() const { return components; }
    template <class T>
    static Ref<T> FindComponent();  // the first active one in scene order
    template <class T>
    static List<Ref<T>> FindComponents(bool inactiveToo = false);

    // --- Life
    // A copy of the tree, named "<name>(Clone)". References inside it are remapped, those that point out are kept;
    // listed fields are copied, everything else starts anew.
    Ref<Node> Copy(Ref<Node> parent = {}) const;
    // Makes the children of an inactive node roots of the active scene, created together.
    static void Release(Ref<Node> holder);
    void Destroy();     // at the end of the frame; every reference tests as none from now on
    void DestroyNow();  // with its last callbacks; code that runs on it right now can still finish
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
        const ClassInfo* info = component->info;  // the lists tell what it is built on, as far as they go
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
    void CollectDeep(List<Ref<T>>& all, bool inactiveToo) const {
        Collect(all);
        for (Node* child : children)
            if (inactiveToo || child->active) child->CollectDeep(all, inactiveToo);
    }
    Node* CopyTree() const;
    void RemapReferences() const;
    void Attach(Node* newParent);
    void Detach();
    void Activate(bool on);
    void MarkActive(bool on, std::vector<Ref<Node>>& changed);
    static void RunActivationCallbacks(std::vector<Ref<Node>>& changed, std::size_t firstIndex);
    void SetTreeAlive(bool alive);  // with what is on it and below
    void MarkMoved() const;         // this place changed: so did all below
    void MarkDestroyed();
    void Disable();
    void CallOnDestroyed();

    List<Node*> children;
    List<Node*>* siblings = nullptr;  // the list that holds this node: its parent's, or a scene's roots
    int tag = 0;
    unsigned joined = 0;  // its place among all that the view looks at on its own
};

template <class T>
List<Ref<T>> Node::FindComponents(bool inactiveToo) {
    List<Ref<T>> all;
    for (auto& root : Scenes::Roots())
        if (inactiveToo || root->active) root->CollectDeep(all, inactiveToo);
    return all;
}

template <class T>
Ref<T> Node::FindComponent() {
    for (auto& root : Scenes::Roots())
        if (Ref<T> found = root->GetInChildren<T>()) return found;
    return {};
}

}  // namespace engine
