#include "engine/core/Node.h"

#include "engine/core/NodePaths.h"
#include "engine/core/Updates.h"

namespace engine {

// --- Tags: active nodes by tag, oldest first

namespace {
struct TagList {
    std::string name;
    std::vector<Node*> active;
};
auto& TagLists() {
    static auto& lists = *new std::deque<TagList>{{"Untagged", {}}};
    return lists;
}
int FindTagIndex(std::string_view tag) {  // -1: no node ever had it
    auto& lists = TagLists();
    for (std::size_t i = 0; i < lists.size(); i++)
        if (lists[i].name == tag) return int(i);
    return -1;
}
int FindOrAddTagIndex(std::string_view tag) {
    int index = FindTagIndex(tag);
    if (index >= 0) return index;
    TagLists().push_back({std::string(tag), {}});
    return int(TagLists().size()) - 1;
}

auto PlaceInTagList(std::vector<Node*>& active, Node* node) {
    return std::lower_bound(active.begin(), active.end(), node, [](Node* a, Node* b) { return a->id < b->id; });
}
void AddToTagList(int tag, Node* node) {
    if (!tag) return;  // untagged
    auto& active = TagLists()[std::size_t(tag)].active;
    active.insert(PlaceInTagList(active, node), node);
}
void RemoveFromTagList(int tag, Node* node) {
    if (!tag) return;  // untagged
    auto& active = TagLists()[std::size_t(tag)].active;
    auto place = PlaceInTagList(active, node);
    if (place != active.end() && *place == node) active.erase(place);
}
int nextId = 1;
}  // namespace

const std::string& Node::Tag() const { return TagLists()[std::size_t(tag)].name; }

void Node::SetTag(std::string_view name) {
    int wanted = FindOrAddTagIndex(name);
    if (wanted == tag) return;
    if (active) {
        RemoveFromTagList(tag, this);
        AddToTagList(wanted, this);
    }
    tag = wanted;
}

Ref<Node> Node::FindTagged(std::string_view name) {
    int wanted = FindTagIndex(name);
    if (wanted > 0)  // 0: untagged nodes, which are in no list
        for (Node* node : TagLists()[std::size_t(wanted)].active)
            if (node->Alive()) return node;
    return {};
}

List<Ref<Node>> Node::FindAllTagged(std::string_view name) {
    List<Ref<Node>> all;
    int wanted = FindTagIndex(name);
    if (wanted > 0)  // 0: untagged nodes, which are in no list
        for (Node* node : TagLists()[std::size_t(wanted)].active)
            if (node->Alive()) all.push_back(node);
    return all;
}

// --- Creating and destroying

Node::Node(std::string name) : name(std::move(name)), id(nextId++) {}

Ref<Node> Node::Create(std::string name, Ref<Node> parent) {
    Node* node = new Node(std::move(name));
    node->Attach(parent.StillExists() ? &*parent : nullptr);
    node->Activate(true);
    return node;
}

Node::~Node() {
    Detach();
    while (!children.empty()) delete children.back();
    components.clear();
}

void Node::SetTreeAlive(bool alive) {
    bool isAlive = alive && !destructionRequested;  // its own request stays valid, whatever happens above it
    SetAlive(isAlive);
    if (apart) Updates::MarkDrawingChanged(*this);  // what is drawn separately is marked separately, too
    for (auto& component : components) component->SetAlive(isAlive && !component->destructionBegun);
    for (Node* child : children) child->SetTreeAlive(isAlive);
}

void Node::Destroy() {
    if (destructionRequested) return;
    destructionRequested = true;
    SetTreeAlive(false);
    Updates::MarkDrawingChanged(*this);
    Updates::QueueForDestruction(this, {});
}

void Node::DestroyNow() {
    if (destructionBegun) return;  // true if OnDisabled or OnDestroyed calls it again
    MarkDestroyed();
    destructionRequested = true;
    SetTreeAlive(false);
    Disable();
    CallOnDestroyed();
    Detach();
    Updates::Free(this);
}

void Node::MarkDestroyed() {  // from now on SetParent moves no node into or out of this tree
    destructionBegun = true;
    for (Node* child : children) child->MarkDestroyed();
}

void Node::Disable() {
    Activate(false);
    for (std::size_t i = 0; i < components.size(); i++) {
        components[i]->Update();  // a SetActive that is still running may not have reached it yet
        components[i]->destructionBegun = true;
        components[i]->StopAllTasks();
    }
    for (std::size_t i = 0; i < children.size(); i++) children[std::int64_t(i)]->Disable();
}

void Node::CallOnDestroyed() {
    for (std::size_t i = 0; i < components.size(); i++) {
        Component& component = *components[i];
        if (!component.created) continue;
        component.created = false;
        Guard(component, [&] { component.OnDestroyed(); });
    }
    for (std::size_t i = 0; i < children.size(); i++) children[std::int64_t(i)]->CallOnDestroyed();
}

// --- Switching on and off

void Node::SetActive(bool on) {
    if (on == activeSelf) return;
    activeSelf = on;
    Activate(on);
}

void Node::Activate(bool on) {
    // Used as a stack, because callbacks may switch other nodes on or off.
    static auto& changed = *new std::vector<Ref<Node>>;
    std::size_t first = changed.size();
    SetTreeActive(on && (!parent || parent->active), changed);
    RunActivationCallbacks(changed, first);
}

void Node::SetTreeActive(bool on, std::vector<Ref<Node>>& changed) {
    bool isActive = on && activeSelf && !destructionBegun;
    if (isActive == active) return;
    active = isActive;
    structureVersion++;
    if (isActive)
        AddToTagList(tag, this);
    else
        RemoveFromTagList(tag, this);
    changed.push_back(this);
    for (Node* child : children) child->SetTreeActive(isActive, changed);
}

// Before this runs, the whole tree is marked active or inactive, so that a callback also finds objects whose own
// callbacks come later.
void Node::RunActivationCallbacks(std::vector<Ref<Node>>& changed, std::size_t firstIndex) {
    for (std::size_t n = firstIndex, last = changed.size(); n < last; n++) {
        if (!changed[n].StillExists()) continue;
        Node& node = *changed[n];
        for (std::size_t i = 0; i < node.components.size(); i++) {
            Component& component = *node.components[i];
            if (component.destructionBegun) continue;
            if (node.active && !component.created) {
                component.created = true;
                Guard(component, [&] { component.OnCreated(); });
            }
            if (!node.active) component.StopAllTasks();
            component.Update();
        }
    }
    changed.resize(firstIndex);
}

// All children become roots, then all become active, and only then OnCreated runs: so each finds the others.
void Node::Release(Ref<Node> holder) {
    std::vector<Ref<Node>> changed;
    auto children = holder->children;
    for (Node* child : children) {
        child->Detach();
        child->Attach(nullptr);
    }
    for (Node* child : children) child->SetTreeActive(true, changed);
    RunActivationCallbacks(changed, 0);
    holder->DestroyNow();
}

// --- Components

Component* Node::AddComponent(const ClassInfo& info) {
    if (!info.create) Fail("a " + std::string(info.name) + " cannot be added to an object");
    Component* component = info.create();
    components.emplace_back(component);
    component->node = this;
    component->info = &info;
    placementVersion++;  // makes its shapes check again which trigger callbacks its components have
    if (!Alive()) component->SetAlive(false);
    if (active) {
        component->created = true;
        Guard(*component, [&] { component->OnCreated(); });
        component->Update();
    }
    return component;
}

Ref<Component> Node::Add(std::string_view className) {
    const ClassInfo* found = FindClass(className);
    if (!found) Fail("there is no component class " + std::string(className));
    return AddComponent(*found);
}

// --- The tree

void Node::Attach(Node* newParent) {
    parent = newParent;
    siblings = newParent ? &newParent->children : Scenes::ActiveSceneRoots();
    siblings->push_back(this);
    structureVersion++;
    Updates::OnNodeJoinedTree(*this);
    MarkMoved(isWidget);
    if (newParent && newParent->destructionBegun) MarkDestroyed();
}

void Node::Detach() {
    if (siblings) {
        Updates::Left(*this);
        siblings->Remove(this);
    }
    structureVersion++;
    siblings = nullptr;
    parent = nullptr;
}

// The length of each axis. Lengths have no sign: y gets the given one, and x the one with which the node stays mirrored
// or not mirrored.
static Vec3 ScaleOf(const Affine& transform, float signOfY) {
    const bool isMirrored = transform.x.x * transform.y.y < transform.x.y * transform.y.x;
    const float signOfX = isMirrored ? -signOfY : signOfY;
    return {transform.x.Length() * signOfX, transform.y.Length() * signOfY, transform.z.Length()};
}
static float DegreesAroundZ(const Affine& transform, float signOfY) {
    constexpr float degreesPerRadian = 57.29578f;
    return std::atan2(-transform.y.x * signOfY, transform.y.y * signOfY) * degreesPerRadian;
}

void Node::SetParent(Ref<Node> to, bool keepWorldTransform) {
    Node* newParent = to.StillExists() ? &*to : nullptr;
    for (Node* above = newParent; above; above = above->parent)
        if (above == this) Fail(name + " cannot be put below itself");
    const bool isBeingDestroyed = destructionBegun || (newParent && newParent->destructionBegun);
    const bool hasThisParent = newParent && newParent == parent;
    if (isBeingDestroyed || hasThisParent) return;
    const Affine oldWorld = World();
    const Vec2 oldSize = rect ? Size() : Vec2();  // only widgets have a `rect`
    const bool wasAlive = Alive();
    Detach();
    Attach(newParent);

    // Once a tree's destruction is requested, all its nodes count as not alive, although they exist until the end of
    // the frame. A node that leaves the tree before that lives on, unless its own destruction was requested, too.
    const bool hasJoinedDoomedTree = newParent && !newParent->Alive();
    const bool hasLeftDoomedTree = !wasAlive && !destructionRequested;
    if (hasJoinedDoomedTree)
        SetTreeAlive(false);
    else if (hasLeftDoomedTree)
        SetTreeAlive(true);

    if (keepWorldTransform) {
        const Affine local = newParent ? newParent->World().Inverse() * oldWorld : oldWorld;
        const float signOfY = scale.y < 0 ? -1.f : 1.f;
        scale = ScaleOf(local, signOfY);
        const bool isTurnedOnlyAroundZ = rotation.x == 0 && rotation.y == 0;
        if (isTurnedOnlyAroundZ) rotation.z = DegreesAroundZ(local, signOfY);
        if (rect) SetSize(oldSize);
        SetLocalPosition(local.t);
    }
    MarkMoved();
    Activate(true);  // only if this node and all above it are switched on; otherwise it becomes inactive
}

int Node::SiblingIndex() const { return siblings ? siblings->IndexOf(const_cast<Node*>(this)) : 0; }

void Node::SetSiblingIndex(int index) {
    if (!siblings) return;
    index = Clamp(index, 0, siblings->Count() - 1);
    if ((*siblings)[index] == this) return;
    siblings->Remove(this);
    siblings->insert(siblings->begin() + index, this);
    structureVersion++;
    if (parent) return Updates::MarkDrawingChanged(*this);
    for (Node* root : *siblings) Updates::OnNodeJoinedTree(*root);
}

Ref<Node> Node::Find(std::string_view path) const {
    // Names can hold a slash, so try each child against the start of the path.
    for (Node* child : children) {
        if (!child->Alive()) continue;
        if (child->name == path) return child;
        if (path.size() > child->name.size() && path[child->name.size()] == '/' && path.starts_with(child->name))
            if (Ref<Node> found = child->Find(path.substr(child->name.size() + 1))) return found;
    }
    return {};
}

Ref<Node> Node::FindInTree(std::string_view wanted) const {
    if (name == wanted) return const_cast<Node*>(this);
    for (Node* child : children) {
        if (!child->Alive()) continue;
        if (Ref<Node> found = child->FindInTree(wanted)) return found;
    }
    return {};
}

Ref<Node> Node::Root() {
    Node* at = this;
    while (at->parent) at = at->parent;
    return at;
}

Ref<Node> Node::FindActive(std::string_view wanted) {
    Ref<Node> first;
    ForEachActiveNodeMatchingPath(wanted, [&](Node& node) {
        first = &node;
        return true;
    });
    return first;
}

void Node::KeepAcrossScenes() {
    if (destructionBegun) return;
    if (parent) SetParent({});  // so that it keeps its place in the world
    Detach();
    kept = true;
    siblings = Scenes::RootsKeptAcrossScenes();
    siblings->push_back(this);
    Updates::OnNodeJoinedTree(*this);
}

void Node::MarkDrawnSeparately() {
    if (apart) return;
    apart = true;
    if (parent) {  // a root is drawn separately already
        Updates::MarkDrawingChanged(*parent);
        Updates::OnNodeJoinedTree(*this);
    }
}

// --- Copies

static void ForEachField(const ClassInfo* info, auto&& work) {
    for (; info; info = info->base)
        for (auto& field : info->fields) work(*info, field);
}

static void RemapFieldReferences(const FieldType& type, void* field) {
    if (type.remapReferenceToCopy)
        type.remapReferenceToCopy(field);
    else if (type.kind == FieldType::Kind::Record)
        for (auto& inner : type.record->fields) RemapFieldReferences(*inner.type, inner.In(field));
    else if (type.kind == FieldType::Kind::List && type.element->kind != FieldType::Kind::Value)
        for (std::size_t i = 0, count = type.count(field); i < count; i++)
            RemapFieldReferences(*type.element, type.at(field, i));
}

// Copies the fields that FIELDS lines list, from one component to another of the same class.
static void CopyListedFields(Component& from, Component& to) {
    ForEachField(from.info, [&](const ClassInfo& info, const Field& field) {
        if (field.type->assign)
            field.type->assign(field.In(info.fieldOffsetBase(&to)), field.In(info.fieldOffsetBase(&from)));
    });
}

// Each original then knows its copy, until ClearCopyPointers. The copy is in no scene yet, and inactive.
Node* Node::CopyTree() const {
    Node* twin = new Node(name);
    const_cast<Node*>(this)->copy = twin;  // so that references to this node can be led to its copy afterwards
    twin->tag = tag;
    twin->layer = layer;
    twin->activeSelf = activeSelf;
    twin->position = position;
    twin->rotation = rotation;
    twin->scale = scale;
    if (rect) {
        twin->rect = std::make_unique<Placement>(*rect);
        twin->isWidget = true;
    }
    for (auto& component : components) {
        const bool canBeCopied = component->info->create && !component->destructionBegun;
        if (!canBeCopied) continue;
        Component* componentTwin = component->info->create();
        twin->components.emplace_back(componentTwin);
        componentTwin->node = twin;
        componentTwin->info = component->info;
        componentTwin->enabled = component->enabled;
        component->copy = componentTwin;
        CopyListedFields(*component, *componentTwin);
    }
    for (Node* child : children) {
        Node* childTwin = child->CopyTree();
        childTwin->parent = twin;
        childTwin->siblings = &twin->children;
        twin->children.push_back(childTwin);
    }
    return twin;
}

void Node::RemapReferencesToCopies() const {
    for (auto& component : components)
        if (component->copy)
            ForEachField(component->info, [&](const ClassInfo& info, const Field& field) {
                RemapFieldReferences(*field.type,
                                     field.In(info.fieldOffsetBase(static_cast<Component*>(component->copy))));
            });
    for (Node* child : children) child->RemapReferencesToCopies();
}

static void ClearCopyPointers(const Node& node) {
    const_cast<Node&>(node).copy = nullptr;
    for (auto& component : node.Components()) component->copy = nullptr;
    for (Node* child : node.Children()) ClearCopyPointers(*child);
}

Ref<Node> Node::Copy(Ref<Node> to) const {
    Node* twin = CopyTree();
    RemapReferencesToCopies();
    ClearCopyPointers(*this);
    twin->name += "(Clone)";
    twin->Attach(to.StillExists() ? &*to : nullptr);
    twin->Activate(true);
    return twin;
}

}  // namespace engine
