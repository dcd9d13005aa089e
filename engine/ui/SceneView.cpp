#include "engine/ui/SceneView.h"

#include "engine/core/Loop.h"
#include "engine/core/Updates.h"
#include "engine/draw/Screen.h"
#include "engine/text/Fonts.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"

namespace engine {

FIELDS(Canvas, Component, overrideSorting, layer, order, inWorld)
FIELDS(Raycaster, Component)
FIELDS(CanvasGroup, Component, alpha, interactable, blocksRaycasts)
FIELDS(Camera, Component, size, viewport, depth, hiddenLayers, background)

namespace {

// What a canvas draws, in order.
struct Step {
    enum Kind { Draw, Clip, EndClip, Group, EndGroup } kind;
    Renderer* renderer = nullptr;
    Node* node = nullptr;  // of the renderer, or what clips
    CanvasGroup* group = nullptr;
};
struct Item {  // one piece of the drawing order: a canvas with its steps, or something in the world
    Canvas* canvas = nullptr;
    Renderer* renderer = nullptr;
    Node* node = nullptr;
    bool inWorld = false;  // of a canvas
    std::vector<Step> steps;
    std::vector<CanvasGroup*> groups;  // around a nested canvas
};

struct Root {  // what a root and all below it show
    Node* node = nullptr;
    int number = 0;      // among all roots
    unsigned seen = 0;   // the collection that last found it; 0: to be looked at anew
    bool isNew = false;  // looked at anew in this one
    std::vector<Item> items;
    std::vector<std::pair<Canvas*, bool>> nested;  // whether each counted when the items were collected
    std::vector<Camera*> cameras;
};
struct Drawn {  // an item with its place in the order
    std::uint64_t place;
    const Root* root;
    const Item* item;
    bool operator<(const Drawn& other) const {
        if (place != other.place) return place < other.place;
        return root == other.root ? item < other.item : root->number < other.root->number;
    }
};

struct State {
    std::unordered_map<const Node*, Root> roots;
    std::vector<Root*> order;
    std::vector<Drawn> sorted;
    std::vector<std::pair<Canvas*, bool>> nested;
    List<Ref<Camera>> cameras;  // by depth
};
State& S() {
    static auto& state = *new State;
    return state;
}

bool IsSeen(const ClassInfo& info) {
    return info.Is(classInfo<Renderer>) || &info == &classInfo<Canvas> || &info == &classInfo<CanvasGroup> ||
           &info == &classInfo<Camera> || info.Is(classInfo<ScrollView>);
}
const bool told = (Updates::isSeen = IsSeen, true);

class Collector {
public:
    explicit Collector(Root& into) : root(into) { root.items.clear(), root.nested.clear(), root.cameras.clear(); }
    void Walk(Node& node, std::size_t canvas) {
        if (!node.Active() || !node.Alive()) return;
        Canvas* own = nullptr;
        CanvasGroup* group = nullptr;
        ScrollView* scroll = nullptr;
        Renderer* renderers[8];
        int count = 0;
        for (auto& component : node.Components()) {
            if (!component->Running()) continue;
            if (component->info == &classInfo<Canvas>)
                own = static_cast<Canvas*>(component.get());
            else if (component->info == &classInfo<CanvasGroup>)
                group = static_cast<CanvasGroup*>(component.get());
            else if (component->info == &classInfo<Camera>)
                root.cameras.push_back(static_cast<Camera*>(component.get()));
            else if (component->info->Is(classInfo<Renderer>)) {
                if (count < 8) renderers[count++] = static_cast<Renderer*>(component.get());
            } else if (!scroll && component->info->Is(classInfo<ScrollView>))
                scroll = static_cast<ScrollView*>(component.get());
        }
        auto& items = root.items;
        if (own && canvas != none) root.nested.push_back({own, own->overrideSorting});
        if (own && (canvas == none || own->overrideSorting)) {
            Item item;
            item.canvas = own, item.node = &node,
            item.inWorld = own->inWorld || (canvas != none && items[canvas].inWorld);
            item.groups = groups;
            canvas = items.size();
            items.push_back(std::move(item));
        }
        auto step = [&](Step step) {
            if (canvas != none) items[canvas].steps.push_back(step);
        };
        if (group) groups.push_back(group), step({Step::Group, nullptr, nullptr, group});
        for (int i = 0; i < count; i++) {
            if (canvas != none)
                step({Step::Draw, renderers[i], &node});
            else {
                Item item;
                item.renderer = renderers[i], item.node = &node;
                items.push_back(std::move(item));
            }
        }
        if (scroll) step({Step::Clip, nullptr, scroll->Viewport().Get()});
        for (Node* child : node.Children()) Walk(*child, canvas);
        if (scroll) step({Step::EndClip});
        if (group) groups.pop_back(), step({Step::EndGroup, nullptr, nullptr, group});
    }
    static constexpr std::size_t none = ~std::size_t(0);

private:
    Root& root;
    std::vector<CanvasGroup*> groups;
};

// Looks anew only at those roots below which something that is seen came, went or changed its place. What the others
// show stays in its order; returns how much that is, as the new follows behind.
std::ptrdiff_t Collect() {
    State& s = S();
    static unsigned collection = 0;
    static std::vector<Root*> anew;
    collection++, anew.clear();
    bool moved = std::exchange(Updates::rootsMoved, false);
    if (Updates::allChanged) s.sorted.clear(), s.roots.clear(), s.order.clear(), moved = true;
    for (const Node* changed : Updates::changedRoots)
        if (auto known = s.roots.find(changed); known != s.roots.end() && std::exchange(known->second.seen, 0))
            if (!moved) anew.push_back(&known->second);
    Updates::changedRoots.clear(), Updates::allChanged = false;
    if (moved) {
        static std::vector<Node*> now;
        Scenes::Roots(now), s.order.clear();
        for (Node* node : now) {
            Root& root = s.roots[node];
            root.node = node, root.number = int(s.order.size());
            if (!root.seen) anew.push_back(&root);
            root.seen = collection;
            s.order.push_back(&root);
        }
    }
    bool others = moved;  // cameras or canvases within others came or went
    auto hasOthers = [](const Root& root) { return !root.cameras.empty() || !root.nested.empty(); };
    for (Root* root : anew) {
        others |= hasOthers(*root);
        Collector(*root).Walk(*root->node, Collector::none);
        others |= hasOthers(*root);
        root->seen = collection, root->isNew = true;
    }
    std::erase_if(s.sorted,
                  [&](auto& drawn) { return drawn.root->isNew || (moved && drawn.root->seen != collection); });
    auto kept = std::ptrdiff_t(s.sorted.size());
    for (Root* root : anew) {
        root->isNew = false;
        for (auto& item : root->items) s.sorted.push_back({0, root, &item});
    }
    if (s.roots.size() > s.order.size())
        std::erase_if(s.roots, [](auto& entry) { return entry.second.seen != collection; });
    if (!others) return kept;
    s.nested.clear(), s.cameras.clear();
    for (const Root* root : s.order) {
        s.nested.insert(s.nested.end(), root->nested.begin(), root->nested.end());
        for (Camera* camera : root->cameras) s.cameras.push_back(camera);
    }
    return kept;
}

// Layer, order and depth as one number. The camera looks along z, so smaller is nearer.
std::uint64_t Place(SortingLayer layer, int order, float z) {
    constexpr int most = 1 << 30;
    auto depth = std::bit_cast<std::uint32_t>(z + 0.f), sign = 1u << 31;  // there is but one 0
    return std::uint64_t(layer) << 63 | std::uint64_t(Clamp(order, -most, most - 1) + most) << 32 |
           (depth & sign ? depth : ~depth & ~sign);
}

void Sort() {
    State& s = S();
    auto switched = [](auto& one) { return one.first->overrideSorting != one.second; };
    bool isOld = Updates::allChanged || !Updates::changedRoots.empty();  // then some of these may be gone
    if (!isOld && std::any_of(s.nested.begin(), s.nested.end(), switched)) isOld = Updates::allChanged = true;
    auto kept = isOld ? Collect() : std::ptrdiff_t(s.sorted.size());
    for (auto& drawn : s.sorted) {
        const Item& item = *drawn.item;
        float z = item.canvas && !item.inWorld ? -1e6f : item.node->Position().z;  // the screen is nearer
        drawn.place = item.canvas ? Place(item.canvas->layer, item.canvas->order, z)
                                  : Place(item.renderer->layer, item.renderer->order, z);
    }
    auto begin = s.sorted.begin(), added = begin + kept, end = s.sorted.end();
    for (auto at = begin; at != added; ++at) {  // few have changed their place, and not far
        if (at == begin || !(*at < at[-1])) continue;
        Drawn moved = *at;
        auto to = at;
        for (; to != begin && moved < to[-1]; --to) *to = to[-1];
        *to = moved;
    }
    std::sort(added, end);
    std::inplace_merge(begin, added, end);
}

Flat Flatten(const Affine& w) { return {w.x.x, w.x.y, w.y.x, w.y.y, w.t.x, w.t.y}; }  // seen from the side
const Flat onScreen{1, 0, 0, 1, screenWidth / 2, screenHeight / 2};                   // panels count from the middle

void PaintCanvas(Painter& painter, const Item& item, const Flat& base) {
    float opacity = 1;
    std::vector<float> outer;
    for (auto* group : item.groups) opacity *= group->alpha;
    for (auto& step : item.steps) {
        painter.opacity = opacity;
        switch (step.kind) {
            case Step::Draw:
                if (opacity > 0) step.renderer->Draw(painter, base * Flatten(step.node->World()));
                break;
            case Step::Clip:
                painter.PushClip(painter.ToPixels(base * Flatten(step.node->World()), step.node->LocalBox()));
                break;
            case Step::EndClip:
                painter.PopClip();
                break;
            case Step::Group:
                outer.push_back(opacity), opacity *= step.group->alpha;
                break;
            case Step::EndGroup:
                opacity = outer.back(), outer.pop_back();
                break;
        }
    }
    painter.opacity = 1;
}

void PaintItems(Painter& painter, Camera* camera, bool withScreen) {
    Flat world = camera ? camera->ToScreen() : onScreen;
    Box sees = camera ? camera->Sees() : Box();
    for (auto& drawn : S().sorted) {
        const Item* item = drawn.item;
        bool onItsOwn = item->canvas && !item->inWorld;
        if (onItsOwn ? !withScreen : !camera || (camera->hiddenLayers >> item->node->layer & 1)) continue;
        Guard(item->canvas ? static_cast<const Component&>(*item->canvas) : *item->renderer, [&] {
            if (item->canvas) return PaintCanvas(painter, *item, onItsOwn ? onScreen : world);
            const Affine& place = item->node->World();
            float outside = std::max(std::max(sees.left - place.t.x, place.t.x - sees.right),
                                     std::max(sees.bottom - place.t.y, place.t.y - sees.top));
            if (outside > 0) {  // then it may still reach in
                Box box = item->renderer->Bounds();
                float reach = std::max(std::max(std::fabs(box.left), std::fabs(box.right)),
                                       std::max(std::fabs(box.top), std::fabs(box.bottom)));
                if (outside > reach * std::max(place.x.Length(), place.y.Length()) * 1.5f) return;
            }
            item->renderer->Draw(painter, world * Flatten(place));
        });
    }
}

}  // namespace

void SceneView::Paint(Painter& painter) {
    Layout::UpdateAll();
    Sort();
    Flat screen = painter.View();
    auto& cameras = S().cameras;
    std::stable_sort(cameras.begin(), cameras.end(), [](auto& a, auto& b) { return a->depth < b->depth; });
    for (auto& camera : cameras) {
        if (camera->beforeDraw) Guard("camera", camera->beforeDraw);
        const Box& view = camera->viewport;
        if (view.Width() <= 0 || view.Height() <= 0) continue;
        Box area{view.left * screenWidth, view.bottom * screenHeight, view.right * screenWidth,
                 view.top * screenHeight};
        painter.PushClip(painter.ToPixels({}, area));
        if (camera->background.a > 0) painter.Rectangle({}, area, camera->background);
        PaintItems(painter, camera.Get(), false);
        painter.PopClip();
    }
    painter.SetView(screen);
    // Screen panels lie above the world, whatever its orders say among themselves.
    PaintItems(painter, nullptr, true);
    Keyboard::PaintCurrent(painter);
}

static constexpr double newArtInAFrame = 8;

// New art takes what this frame's other work has left of it: a scene that was just built needs most of its first one.
static double TimeForArt(double worked) {
    constexpr double aFrame = 12, least = 2;
    return std::clamp(aFrame - worked, least, newArtInAFrame);
}
static double Worked() {  // milliseconds of this thread, without its waiting for the display
    timespec t;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &t);
    return double(t.tv_sec) * 1e3 + double(t.tv_nsec) / 1e6;
}

void SceneView::Start() {
    Loop::On(Loop::Phase::Draw, [] {
        if (Screen::IsOpen() && !Screen::IsHidden()) ShowFrame();
    });
}

void SceneView::ShowFrame() {
    static Painter painter;
    static double lastShown = Worked();
    painter.Clear();
    painter.SetView(Screen::ToPixels());
    if (!NewArt::Missing()) Fonts::BeginFrame();
    NewArt::Allow(TimeForArt(Worked() - lastShown));
    Paint(painter);
    if (NewArt::Missing())
        Screen::TakePictures();
    else
        Screen::Show(painter), Pages::FreeOverdue();
    lastShown = Worked();
}

bool SceneView::DrawAhead(Node& node) {
    if (!Screen::IsOpen()) return true;  // nobody will look
    static Painter aside;
    aside.Clear();
    aside.SetView(Screen::ToPixels());
    NewArt::Allow(newArtInAFrame);
    Ref<Camera> camera = node.HasRect() ? Ref<Camera>() : Camera::Main();
    Flat base = camera ? camera->ToScreen() : onScreen;
    auto walk = [&](auto& self, Node& at) -> void {
        for (auto& component : at.Components())
            if (auto* seen = dynamic_cast<Renderer*>(component.get()))
                Guard(at.name, [&] { seen->DrawAhead(aside, base * Flatten(at.World())); });
        for (Node* child : at.Children()) self(self, *child);
    };
    walk(walk, node);
    bool whole = !NewArt::Missing();
    NewArt::Allow(0);
    return whole;
}

void SceneView::Capture(const std::string& path) {
    if (!Screen::IsOpen()) Screen::Open("pictures", true);
    Painter painter;
    painter.SetView(Screen::ToPixels());
    Fonts::BeginFrame();
    NewArt::Allow(0);
    Paint(painter);
    Screen::Capture(painter, path);
}

static Flat Base(const Item& item) {
    Ref<Camera> camera = item.inWorld ? Camera::Main() : Ref<Camera>();
    return camera ? camera->ToScreen() : onScreen;
}

static bool Inside(const Flat& m, const Box& box, Vec2 p) {
    float det = m.a * m.d - m.b * m.c;
    if (det == 0) return false;
    Vec2 q{p.x - m.x, p.y - m.y};
    return box.Has({(q.x * m.d - q.y * m.c) / det, (q.y * m.a - q.x * m.b) / det});
}

SceneView::Hit SceneView::At(Vec2 point) {
    Layout::UpdateAll();
    Sort();
    auto& sorted = S().sorted;
    // Panels on the screen come before what is in the world.
    for (bool inWorld : {false, true})
        for (std::size_t i = sorted.size(); i-- > 0;) {
            const Item& item = *sorted[i].item;
            if (!item.canvas || item.inWorld != inWorld) continue;
            Ref<Raycaster> raycaster = item.node->Get<Raycaster>();
            if (!raycaster || !raycaster->Running()) continue;
            Flat base = Base(item);
            Hit hit;
            struct State {
                bool clipped, usable, blocks;
            };
            std::vector<State> outer;
            State now{false, true, true};
            for (auto* group : item.groups) now.usable &= group->interactable, now.blocks &= group->blocksRaycasts;
            for (auto& step : item.steps) switch (step.kind) {
                    case Step::Draw: {
                        auto* graphic = dynamic_cast<Graphic*>(step.renderer);
                        if (!graphic || !graphic->hit || !graphic->Alive() || now.clipped || !now.blocks) break;
                        if (Inside(base * Flatten(graphic->node->World()), graphic->Bounds(), point))
                            hit = {graphic->node, now.usable};
                        break;
                    }
                    case Step::Clip:
                        outer.push_back(now);
                        now.clipped |= !Inside(base * Flatten(step.node->World()), step.node->LocalBox(), point);
                        break;
                    case Step::Group:
                        outer.push_back(now);
                        now.usable &= step.group->interactable, now.blocks &= step.group->blocksRaycasts;
                        break;
                    default:
                        now = outer.back(), outer.pop_back();
                }
            if (hit.node) return hit;  // the last drawn one that takes touches
        }
    return {};
}

Flat SceneView::Placement(const Node& node) {
    const Canvas* canvas = nullptr;
    for (Ref<Node> at = const_cast<Node*>(&node); at; at = at->Parent())
        if (auto found = at->Get<Canvas>()) canvas = found.Get();
    Ref<Camera> camera = !canvas || canvas->inWorld ? Camera::Main() : Ref<Camera>();
    return (camera ? camera->ToScreen() : onScreen) * Flatten(node.World());
}

Vec2 SceneView::OnScreen(Node& widget) {
    Layout::UpdateAll();
    Vec2 middle;
    if (widget.HasRect()) {
        Box box = widget.LocalBox();
        middle = {(box.left + box.right) / 2, (box.bottom + box.top) / 2};
    }
    return Placement(widget) * middle;
}

Box Renderer::Bounds() const { return {-.5f, -.5f, .5f, .5f}; }

bool Renderer::SeenByMainCamera() const {
    Ref<Camera> camera = Camera::Main();
    if (!camera || !Running()) return false;
    Box box = Bounds();
    Box all{1e9f, 1e9f, -1e9f, -1e9f};
    for (Vec2 corner :
         {Vec2{box.left, box.bottom}, Vec2{box.left, box.top}, Vec2{box.right, box.bottom}, Vec2{box.right, box.top}}) {
        Vec3 p = node->ToWorld(corner);
        all = {std::min(all.left, p.x), std::min(all.bottom, p.y), std::max(all.right, p.x), std::max(all.top, p.y)};
    }
    return camera->Sees().Meets(all);
}

Ref<Camera> Camera::Main() {
    static Ref<Camera> main;
    static unsigned structure = ~0u;
    if (structure == Node::structure) return main;
    structure = Node::structure;
    main = {};
    for (auto& node : Node::FindAllTagged("MainCamera"))
        if (!main) main = node->Get<Camera>();
    if (!main) main = Node::FindComponent<Camera>();
    return main;
}

Flat Camera::ToScreen() const {
    Vec3 at = node->Position();
    float height = viewport.Height() * screenHeight, scale = height / (2 * size);
    Vec2 middle{(viewport.left + viewport.right) / 2 * screenWidth,
                (viewport.bottom + viewport.top) / 2 * screenHeight};
    return {scale, 0, 0, scale, middle.x - at.x * scale, middle.y - at.y * scale};
}

Vec3 Camera::ScreenToWorld(Vec2 screen) const {
    Flat m = ToScreen();
    return {(screen.x - m.x) / m.a, (screen.y - m.y) / m.d, node->Position().z};
}

Box Camera::Sees() const {
    Vec3 at = node->Position();
    float half = size * viewport.Width() * screenWidth / std::max(viewport.Height() * screenHeight, 1.f);
    return {at.x - half, at.y - size, at.x + half, at.y + size};
}

}  // namespace engine
