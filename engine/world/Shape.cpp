#include "engine/world/Shape.h"

#include <bit>
#include <span>

#include "engine/core/Loop.h"
#include "engine/core/Updates.h"
#include "engine/data/Format.h"
#include "engine/template/Templates.h"
#include "engine/ui/Input.h"

namespace engine {

FIELDS(Shape, Component, kind, trigger, centre, radius, height, axis, size)

namespace {

struct Body {
    Shape* shape = nullptr;
    std::uint32_t life = 0;  // changes whenever a shape is put into this entry or taken out of it
    bool moved = true;       // it has moved or changed in another way since the last step
    // Trigger events that components of its node listen to, and by which components this was found out.
    int hears = 0;
    std::size_t knownComponents = 0;
    const ClassInfo* newestKnown = nullptr;

    int ListenedTriggerEvents() {
        auto& all = shape->node->Components();
        const ClassInfo* newest = all.back()->info;
        if (knownComponents != all.size() || newestKnown != newest) {
            constexpr int events = ClassInfo::TriggerEnter | ClassInfo::TriggerStay | ClassInfo::TriggerExit;
            knownComponents = all.size();
            newestKnown = newest;
            hears = 0;
            for (auto& component : all) hears |= component->info->overrides & events;
        }
        return hears;
    }
};
struct Edge {  // one body in the list sorted by x, with copies of what the search for contacts reads
    Vec3 low, high;
    int body, layer = 0, hears = 0;
    bool trigger = false;
    unsigned change = ~0u;  // `Placed::change` at the time when `low` and `high` were copied
    const Node* node = nullptr;
    const Shape::Placed* placed = nullptr;

    // Copies what has changed in the body. Returns whether anything has.
    bool CopyChanges(Body& from) {
        Shape& shape = *from.shape;
        placed = &shape.Now();
        node = &*shape.node;
        int itsLayer = node->layer & 31;
        if (change == placed->change && layer == itsLayer) return false;
        change = placed->change;
        layer = itsLayer;
        hears = from.ListenedTriggerEvents();
        trigger = shape.trigger;
        low = placed->low;
        high = placed->high;
        return true;
    }

    bool Near(const Edge& other) const {  // the search has already compared x
        return low.y <= other.high.y && high.y >= other.low.y && low.z <= other.high.z && high.z >= other.low.z;
    }
    bool MayTouch(const Edge& other) const {
        return (trigger || other.trigger) && Near(other) && (hears | other.hears) && node != other.node;
    }
};
struct Contact {
    int a, b;
    std::uint32_t lifeA, lifeB;  // `Body::life` of both when they touched
};
struct State {
    std::vector<Body> bodies;
    std::vector<int> unusedBodyIndexes;
    std::uint32_t lives = 0;
    std::vector<Edge> order;
    // One bit for each pair of bodies. `touched`: they touched in the last step. `found`: a step has found that they
    // touch; cleared again before the step ends.
    std::vector<std::uint64_t> touched, found;
    std::size_t room = 0;  // number of bodies for which `touched` and `found` have bits
    std::vector<Contact> contacts, before, begun, ended;
    // For each layer, indexes in `order` of the bodies that the search along x has reached and not yet left. `moved`
    // has only those that have moved since the last step.
    std::array<std::vector<int>, 32> open, moved;
    std::vector<int> touching;  // indexes in `order` of the bodies that touch the one in question
    std::array<std::uint32_t, 32> ignored{};
    bool orderHasGaps = false;  // `order` has entries of removed shapes
};
State& CollisionState() {
    static auto& state = *new State;
    return state;
}

struct PairBit {
    PairBit(State& state, int a, int b)
        : place(std::size_t(std::min(a, b)) * state.room + std::size_t(std::max(a, b))) {}
    bool In(const std::vector<std::uint64_t>& bits) const { return bits[place / 64] >> place % 64 & 1; }
    void Set(std::vector<std::uint64_t>& bits) const { bits[place / 64] |= std::uint64_t(1) << place % 64; }
    void Clear(std::vector<std::uint64_t>& bits) const { bits[place / 64] &= ~(std::uint64_t(1) << place % 64); }
    std::size_t place;
};

float Along(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

float SquaredDistance(Vec3 p, const Shape::Placed& line) {
    Vec3 way = line.b - line.a, to = p - line.a;
    float length = Along(way, way);
    Vec3 d = to - way * (length > 0 ? Clamp01(Along(to, way) / length) : 0);
    return Along(d, d);
}

// Returns the squared distance between the nearest points of two lines.
float SquaredDistance(const Shape::Placed& one, const Shape::Placed& other) {
    Vec3 p = one.b - one.a, q = other.b - other.a, between = one.a - other.a;
    float pp = Along(p, p);
    float qq = Along(q, q);
    float pq = Along(p, q);
    float atP = Along(p, between);
    float atQ = Along(q, between);
    if (pp <= 0) return SquaredDistance(one.a, other);
    if (qq <= 0) return SquaredDistance(other.a, one);
    // f and g: where on the two lines the nearest points lie, from 0 to 1.
    float slant = pp * qq - pq * pq;  // 0 if they are parallel
    float f = slant > 1e-6f * pp * qq ? Clamp01((pq * atQ - atP * qq) / slant) : 0;
    float g = (pq * f + atQ) / qq;
    if (g < 0 || g > 1) {
        g = Clamp01(g);
        f = Clamp01((pq * g - atP) / pp);
    }
    Vec3 d = between + p * f - q * g;
    return Along(d, d);
}

// Finds the smallest distance along a line, which has only one lowest point. Used for a box and a slanted line, which
// is rare.
template <class Work>
float MinDistanceAlongLine(const Shape::Placed& line, Work&& distance) {
    float low = 0, high = 1;
    for (int i = 0; i < 20; i++) {
        float third = (high - low) / 3;
        if (distance(line.a + (line.b - line.a) * (low + third)) <
            distance(line.a + (line.b - line.a) * (high - third)))
            high -= third;
        else
            low += third;
    }
    return distance(line.a + (line.b - line.a) * ((low + high) / 2));
}

float SquaredDistanceToBox(Vec3 p, const Shape::Placed& box) {
    float x = std::max(std::fabs(p.x - box.a.x) - box.half.x, 0.f),
          y = std::max(std::fabs(p.y - box.a.y) - box.half.y, 0.f),
          z = std::max(std::fabs(p.z - box.a.z) - box.half.z, 0.f);
    return x * x + y * y + z * z;
}

bool AreBoxesTouching(const Shape::Placed& one, const Shape::Placed& other) {
    return std::fabs(one.a.x - other.a.x) <= one.half.x + other.half.x &&
           std::fabs(one.a.y - other.a.y) <= one.half.y + other.half.y &&
           std::fabs(one.a.z - other.a.z) <= one.half.z + other.half.z;
}

bool IsLineTouchingBox(const Shape::Placed& line, const Shape::Placed& box) {
    float squaredReach = line.round * line.round;
    if (!line.upright)
        return MinDistanceAlongLine(line, [&](Vec3 p) { return SquaredDistanceToBox(p, box); }) <= squaredReach;
    float lineLow = std::min(line.a.y, line.b.y), lineHigh = std::max(line.a.y, line.b.y);
    float x = std::max(std::fabs(line.a.x - box.a.x) - box.half.x, 0.f);
    float y = std::max({lineLow - box.a.y - box.half.y, box.a.y - box.half.y - lineHigh, 0.f});
    float z = std::max(std::fabs(line.a.z - box.a.z) - box.half.z, 0.f);
    return x * x + y * y + z * z <= squaredReach;
}

bool AreLinesTouching(const Shape::Placed& one, const Shape::Placed& other) {
    float reach = one.round + other.round;
    if (!one.upright || !other.upright) return SquaredDistance(one, other) <= reach * reach;
    float low = std::min(one.a.y, one.b.y), high = std::max(one.a.y, one.b.y);
    float otherLow = std::min(other.a.y, other.b.y), otherHigh = std::max(other.a.y, other.b.y);
    float x = one.a.x - other.a.x, z = one.a.z - other.a.z;
    float y = std::max({low - otherHigh, otherLow - high, 0.f});  // 0 if they are at the same height
    return x * x + y * y + z * z <= reach * reach;
}

// All shapes but boxes are thick lines.
bool AreTouching(const Shape::Placed& one, const Shape::Placed& other) {
    if (one.box && other.box) return AreBoxesTouching(one, other);
    if (one.box) return IsLineTouchingBox(other, one);
    if (other.box) return IsLineTouchingBox(one, other);
    return AreLinesTouching(one, other);
}

// A handler may destroy anything at once, also its own node, so everything is checked again before each call.
void NotifyShape(Ref<Shape> receivers, Ref<Shape> about, int kind, void (Component::*event)(Shape&)) {
    Ref<Node> node = receivers->node;
    for (std::size_t i = 0; node.StillExists() && about.StillExists() && i < node->Components().size(); i++) {
        Component& listens = *node->Components()[i];
        if (!listens.Alive() || !(listens.info->overrides & kind)) continue;
        Ref<Component> component = &listens;
        try {
            ((*component).*event)(*about);
        } catch (const std::exception& failure) {
            LogError((component.StillExists() ? DescribeComponent(*component) : "a trigger") + ": " + failure.what());
        }
    }
}

void NotifyBothShapes(State& state, const Contact& contact, int kind, void (Component::*event)(Shape&)) {
    Body &first = state.bodies[std::size_t(contact.a)], &second = state.bodies[std::size_t(contact.b)];
    auto still = [](Body& body, std::uint32_t life) { return body.life == life && body.shape && body.shape->Alive(); };
    if (!still(first, contact.lifeA) || !still(second, contact.lifeB)) return;
    bool firstHears = first.ListenedTriggerEvents() & kind, secondHears = second.ListenedTriggerEvents() & kind;
    Ref<Shape> a = first.shape, b = second.shape;
    if (firstHears) NotifyShape(a, b, kind, event);
    // The other node is told even if the first handler has switched its own node off: an arrow that hides itself has
    // still hit.
    if (secondHears && a.StillExists() && b && b->node->Active()) NotifyShape(b, a, kind, event);
}

}  // namespace

void Shape::CopyFrom(const Shape& other) {
    kind = other.kind;
    trigger = other.trigger;
    centre = other.centre;
    radius = other.radius;
    height = other.height;
    axis = other.axis;
    size = other.size;
}
void Shape::OnEnabled() { World::Add(*this); }
void Shape::OnDisabled() { World::Remove(*this); }

const Shape::Placed& Shape::Now() {
    const Node& where = *node;
    if (placedTransformVersion == where.placementVersion && placedProperties == ShapeProperties()) return placed;
    placedTransformVersion = where.placementVersion;
    placedProperties = ShapeProperties();
    Place();
    return placed;
}

// Returns half the size of the upright box around a box that may be turned.
static Vec3 HalfSizeInWorld(const Affine& place, Vec3 size) {
    Vec3 half = size * .5f;
    auto reach = [&](float Vec3::*side) {
        return std::fabs(place.x.*side) * half.x + std::fabs(place.y.*side) * half.y +
               std::fabs(place.z.*side) * half.z;
    };
    return {reach(&Vec3::x), reach(&Vec3::y), reach(&Vec3::z)};
}

static Vec3 ScaleOf(const Affine& place) { return {place.x.Length(), place.y.Length(), place.z.Length()}; }

// Makes the line of a capsule, whose middle is already in `a` and `b`.
static void StretchToCapsule(Shape::Placed& capsule, const Shape& shape, const Affine& place) {
    const Vec3 scale = ScaleOf(place), directions[] = {place.x, place.y, place.z};
    const float scales[] = {scale.x, scale.y, scale.z};
    int along = shape.axis == 0 || shape.axis == 1 ? shape.axis : 2;
    float lengthScale = scales[along], widthScale = std::max(scales[(along + 1) % 3], scales[(along + 2) % 3]);
    capsule.round = shape.radius * widthScale;
    if (!(lengthScale > 0)) return;
    float half = std::max(shape.height * lengthScale / 2 - capsule.round, 0.f);  // without the round ends
    Vec3 toEnd = directions[along] * (half / lengthScale);
    capsule.a = capsule.a - toEnd;
    capsule.b = capsule.b + toEnd;
}

// Computes the upright box around a thick line, and whether the line is upright.
static void MeasureLine(Shape::Placed& line) {
    const Vec3 &a = line.a, &b = line.b, round{line.round, line.round, line.round};
    line.upright = std::fabs(a.x - b.x) < 1e-4f && std::fabs(a.z - b.z) < 1e-4f;
    line.low = Vec3{std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)} - round;
    line.high = Vec3{std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)} + round;
}

void Shape::Place() {
    const Affine& place = node->World();
    placed = {.change = placed.change + 1, .box = kind == Kind::Box};
    placed.a = placed.b = place * centre;
    if (kind == Kind::Box) {
        placed.half = HalfSizeInWorld(place, size);
        placed.low = placed.a - placed.half;
        placed.high = placed.a + placed.half;
        return;
    }
    if (kind == Kind::Sphere) {
        Vec3 scale = ScaleOf(place);
        placed.round = radius * std::max({scale.x, scale.y, scale.z});
    } else
        StretchToCapsule(placed, *this, place);
    MeasureLine(placed);
}

bool Shape::Touches(Shape& other) { return AreTouching(Now(), other.Now()); }
bool Shape::Has(Vec3 p) {
    const Placed& now = Now();
    Vec3 flat{p.x, p.y, now.a.z};
    return now.box ? SquaredDistanceToBox(flat, now) <= 0 : SquaredDistance(flat, now) <= now.round * now.round;
}

void World::Ignore(int a, int b, bool ignored) {
    for (auto [x, y] : {std::pair{a, b}, std::pair{b, a}}) {
        std::uint32_t bit = 1u << (y & 31);
        auto& row = CollisionState().ignored[std::size_t(x & 31)];
        row = ignored ? row | bit : row & ~bit;
    }
    // Makes the next step look at all shapes again, because even those that stand still may touch others now.
    for (auto& edge : CollisionState().order) edge.change = ~0u;
}

bool World::DoLayersIgnoreEachOther(int a, int b) {
    return CollisionState().ignored[std::size_t(a & 31)] >> (b & 31) & 1;
}

static auto& Layers() {
    static auto& layers = *new Dict<std::string, int>;
    return layers;
}
int World::Layer(const std::string& name) {
    if (int* layer = Layers().Find(name)) return *layer;
    Fail("no file names a layer " + name);
}
static void ReadLayer(const TemplateLine& line) {
    int layer = line.words.size() > 2 ? ParseInt(line.words[2]) : -1;
    if (layer < 0 || layer > 31) Fail(line.Place() + ": a layer is a number from 0 to 31");
    Layers().Set(line.words[1], layer);
    for (std::size_t i = 3; i < line.words.size(); i++) World::Ignore(layer, World::Layer(line.words[i]));
}
static const bool readerAdded = [] {
    Templates::AddDefinitionKind("layer", ReadLayer);
    return true;
}();

// Makes room for a bit for each pair of bodies.
static void GrowPairBits(State& state) {
    state.room = std::max<std::size_t>(256, state.room * 2);
    state.touched.assign(state.room * state.room / 64, 0);
    state.found = state.touched;
    // The place of a pair's bit depends on `room`, so all are set anew.
    for (auto& [a, b, lifeA, lifeB] : state.contacts)
        if (state.bodies[std::size_t(a)].life == lifeA && state.bodies[std::size_t(b)].life == lifeB)
            PairBit(state, a, b).Set(state.touched);
}

void World::Add(Shape& shape) {
    State& state = CollisionState();
    Start();
    int id;
    if (state.unusedBodyIndexes.empty()) {
        id = int(state.bodies.size());
        state.bodies.emplace_back();
    } else {
        id = state.unusedBodyIndexes.back();
        state.unusedBodyIndexes.pop_back();
    }
    if (state.bodies.size() > state.room) GrowPairBits(state);
    state.lives++;
    state.bodies[std::size_t(id)] = {.shape = &shape, .life = state.lives};
    shape.body = id;
    for (int other = 0; other < int(state.bodies.size()); other++)
        PairBit(state, id, other).Clear(state.touched);  // so that a shape which it touches now counts as entering
    state.order.push_back({.body = id});
}

void World::Remove(Shape& shape) {
    State& state = CollisionState();
    if (shape.body < 0) return;
    Body& body = state.bodies[std::size_t(shape.body)];
    body.shape = nullptr;
    body.life++;
    state.unusedBodyIndexes.push_back(shape.body);
    for (auto& edge : state.order)
        if (edge.body == shape.body) {
            edge.body = -1;
            state.orderHasGaps = true;
        }
    shape.body = -1;
}

// --- The phases of a step

// Copies what has changed since the last step. Returns the trigger events that any component listens to.
static int UpdateEdges(State& state) {
    int heard = 0;
    for (std::size_t i = 0; i < state.order.size(); i++) {
        if (i + 2 < state.order.size()) {  // loads the next ones into the processor's cache
            __builtin_prefetch(state.order[i + 2].placed);
            __builtin_prefetch(state.order[i + 2].node);
        }
        Edge& edge = state.order[i];
        Body& body = state.bodies[std::size_t(edge.body)];
        body.moved = edge.CopyChanges(body);
        heard |= edge.hears;
    }
    return heard;
}

// An insertion sort, because the list is still nearly sorted from the last step.
static void SortEdges(std::vector<Edge>& order) {
    for (std::size_t i = 1; i < order.size(); i++) {
        if (order[i - 1].low.x <= order[i].low.x) continue;
        Edge edge = order[i];
        std::size_t j = i;
        for (; j && order[j - 1].low.x > edge.low.x; j--) order[j] = order[j - 1];
        order[j] = edge;
    }
}

// Leaves only the contacts between bodies that stand still in `contacts`, and moves the others to `before`.
static void KeepRestingContacts(State& state) {
    auto rests = [&](int body, std::uint32_t life) {
        return state.bodies[std::size_t(body)].life == life && !state.bodies[std::size_t(body)].moved;
    };
    state.before.clear();
    std::size_t resting = 0;
    for (auto& contact : state.contacts) {
        if (rests(contact.a, contact.lifeA) && rests(contact.b, contact.lifeB)) {
            state.contacts[resting] = contact;
            resting++;
        } else {
            state.before.push_back(contact);
        }
    }
    state.contacts.resize(resting);
}

// Goes through a list of bodies that begin further left than `edge`. Adds those that touch it to `touching`, and takes
// those out of the list that end before it begins: nothing further right can touch them.
static void AddTouching(State& state, const Edge& edge, std::vector<int>& open) {
    std::size_t kept = 0;
    for (int place : open) {
        const Edge& other = state.order[std::size_t(place)];
        bool isLeftBehind = other.high.x < edge.low.x;
        if (isLeftBehind) continue;
        open[kept] = place;
        kept++;
        if (edge.MayTouch(other) && AreTouching(*edge.placed, *other.placed)) state.touching.push_back(place);
    }
    open.resize(kept);
}

// Lists in `touching` which of the bodies further left touch this one. `layers` has a bit for each layer with such
// bodies.
static void FindTouching(State& state, const Edge& edge, bool moved, std::uint32_t layers) {
    state.touching.clear();
    // Two bodies that stand still are not compared, because their contact was kept.
    auto& candidates = moved ? state.open : state.moved;
    std::uint32_t otherLayers = layers & ~state.ignored[std::size_t(edge.layer)];
    for (; otherLayers; otherLayers &= otherLayers - 1)  // clears the lowest bit each time
        AddTouching(state, edge, candidates[std::size_t(std::countr_zero(otherLayers))]);
    // so that handlers are called from left to right, whatever the layers
    std::sort(state.touching.begin(), state.touching.end());
}

// Adds all contacts of bodies that have moved to `contacts`. Goes through the bodies from left to right: `open` has
// those that may still reach to the next one, and `moved` those of them that have moved.
static void FindContacts(State& state) {
    for (auto* lists : {&state.open, &state.moved})
        for (auto& list : *lists) list.clear();
    std::uint32_t layers = 0;  // a bit for each layer that has bodies in `open`
    for (int i = 0; i < int(state.order.size()); i++) {
        const Edge& edge = state.order[std::size_t(i)];
        const Body& body = state.bodies[std::size_t(edge.body)];
        FindTouching(state, edge, body.moved, layers);
        for (int place : state.touching) {
            int other = state.order[std::size_t(place)].body;
            state.contacts.push_back({edge.body, other, body.life, state.bodies[std::size_t(other)].life});
        }
        state.open[std::size_t(edge.layer)].push_back(i);
        if (body.moved) state.moved[std::size_t(edge.layer)].push_back(i);
        layers |= 1u << edge.layer;
    }
}

// Lists in `begun` the contacts that the last step did not have.
static void ListBegunContacts(State& state, std::span<const Contact> found) {
    state.begun.clear();
    for (auto& contact : found)
        if (!PairBit(state, contact.a, contact.b).In(state.touched)) state.begun.push_back(contact);
}

// Lists in `ended` the contacts that only the last step had.
static void ListEndedContacts(State& state, std::span<const Contact> found) {
    state.ended.clear();
    for (auto& contact : found) PairBit(state, contact.a, contact.b).Set(state.found);
    for (auto& contact : state.before)
        if (!PairBit(state, contact.a, contact.b).In(state.found)) state.ended.push_back(contact);
    for (auto& contact : found) PairBit(state, contact.a, contact.b).Clear(state.found);
}

// Finds out which contacts began and ended in this step. `found` are those of bodies that have moved.
static void CompareWithLastStep(State& state, std::span<const Contact> found) {
    ListBegunContacts(state, found);
    ListEndedContacts(state, found);
    for (auto& contact : state.ended) PairBit(state, contact.a, contact.b).Clear(state.touched);
    for (auto& contact : found) PairBit(state, contact.a, contact.b).Set(state.touched);
}

void World::Step() {
    State& state = CollisionState();
    if (state.orderHasGaps) std::erase_if(state.order, [](const Edge& edge) { return edge.body < 0; });
    state.orderHasGaps = false;
    int heard = UpdateEdges(state);
    SortEdges(state.order);
    KeepRestingContacts(state);
    std::size_t resting = state.contacts.size();
    FindContacts(state);
    // All bits are set before handlers run: these may switch shapes off and on, which clears the shapes' bits.
    CompareWithLastStep(state, std::span(state.contacts).subspan(resting));
    for (auto& contact : state.begun)
        NotifyBothShapes(state, contact, ClassInfo::TriggerEnter, &Component::OnTriggerEnter);
    if (heard & ClassInfo::TriggerStay)
        for (auto& contact : state.contacts)
            NotifyBothShapes(state, contact, ClassInfo::TriggerStay, &Component::OnTriggerStay);
    for (auto& contact : state.ended)
        NotifyBothShapes(state, contact, ClassInfo::TriggerExit, &Component::OnTriggerExit);
}

void World::Start() {
    static bool started = false;
    if (started) return;
    started = true;
    Loop::On(Loop::Phase::Triggers, [] { Step(); });
    Input::inWorld = FindTouchableNodeAt;
}

List<Shape*> World::SolidShapes() {
    List<Shape*> solids;
    for (auto& body : CollisionState().bodies)
        if (body.shape && !body.shape->trigger && body.shape->kind == Shape::Kind::Box) solids.push_back(body.shape);
    return solids;
}

Ref<Node> World::FindTouchableNodeAt(Vec3 point) {
    const Body* nearest = nullptr;
    // of two at the same depth, the one added later is drawn over the other
    auto covers = [](const Body& one, const Body& other) {
        float z = one.shape->Now().a.z, otherZ = other.shape->Now().a.z;
        return z != otherZ ? z < otherZ : one.life > other.life;
    };
    for (auto& body : CollisionState().bodies)
        if (body.shape && body.shape->Alive() && body.shape->Has(point) && body.shape->node->GetInParents<Control>() &&
            (!nearest || covers(body, *nearest)))
            nearest = &body;
    return nearest ? nearest->shape->node : Ref<Node>();
}

}  // namespace engine
