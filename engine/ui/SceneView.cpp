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

// One step in drawing a canvas.
struct Step {
    enum Kind { Draw, Clip, EndClip, Group, EndGroup } kind;
    Renderer* renderer = nullptr;
    Node* node = nullptr;  // the renderer's node, or the one that clips
    CanvasGroup* group = nullptr;
};
struct Panel {  // a canvas with its steps
    Canvas* canvas;
    bool inWorld;
    std::vector<CanvasGroup*> groups = {};  // the groups that a nested canvas lies in
    std::vector<Step> steps = {};
};
struct Item {  // one piece of the drawing order: a canvas, or something in the world
    Node* node;
    Renderer* renderer;
    Panel* panel = nullptr;
};

struct Part {  // what one root, or one node that is drawn separately, shows together with all nodes below it
    Node* node = nullptr;
    unsigned number = 0;  // its place among all parts
    bool isOutdated = false, isGone = false;
    std::vector<Item> items;
    std::vector<std::unique_ptr<Panel>> panels;
    // Canvases within others, and their overrideSorting when the items were collected.
    std::vector<std::pair<Canvas*, bool>> nested;
    std::vector<Camera*> cameras;
};
struct SortedItem : Item {  // with its place in the order
    SortedItem(const Item& item, const Part& part, int number)
        : Item(item), part(&part), top(part.node), number(number) {}
    const Part* part;
    const Node* top;  // the part's own node
    std::uint64_t place = 0;
    int number;  // within its part
    bool operator<(const SortedItem& other) const {
        if (place != other.place) return place < other.place;
        return part == other.part ? number < other.number : part->number < other.part->number;
    }
};

struct State {
    std::unordered_map<const Node*, Part> parts;
    std::vector<SortedItem> sorted;
    std::size_t inWorld = 0;  // how many of them are in the world; the panels on the screen follow
    std::vector<std::pair<Canvas*, bool>> nested;
    List<Ref<Camera>> cameras;  // by depth
};
State& SceneViewState() {
    static auto& state = *new State;
    return state;
}

bool AffectsDrawing(const ClassInfo& info) {
    return info.Is(classInfo<Renderer>) || &info == &classInfo<Canvas> || &info == &classInfo<CanvasGroup> ||
           &info == &classInfo<Camera> || info.Is(classInfo<ScrollView>);
}
const bool told = [] {
    Updates::affectsDrawing = AffectsDrawing;
    return true;
}();

class PartItemCollector {
public:
    // `innerParts`, if given, gets the nodes below that are drawn separately.
    PartItemCollector(Part& into, std::vector<Node*>* innerParts) : part(into), innerParts(innerParts) {
        part.items.clear();
        part.panels.clear();
        part.nested.clear();
        part.cameras.clear();
        Walk(*part.node, nullptr);
    }

private:
    struct Found {  // the node's components that matter for drawing
        Canvas* canvas = nullptr;
        CanvasGroup* group = nullptr;
        ScrollView* scroll = nullptr;
        static constexpr int most = 8;
        Renderer* renderers[most];
        int rendererCount = 0;
    };
    Found FindComponents(Node& node) {
        Found found;
        for (auto& component : node.Components()) {
            if (!component->Running()) continue;
            if (component->info == &classInfo<Canvas>)
                found.canvas = static_cast<Canvas*>(component.get());
            else if (component->info == &classInfo<CanvasGroup>)
                found.group = static_cast<CanvasGroup*>(component.get());
            else if (component->info == &classInfo<Camera>)
                part.cameras.push_back(static_cast<Camera*>(component.get()));
            else if (component->info->Is(classInfo<Renderer>)) {
                if (found.rendererCount == Found::most) continue;
                found.renderers[found.rendererCount] = static_cast<Renderer*>(component.get());
                found.rendererCount++;
            } else if (!found.scroll && component->info->Is(classInfo<ScrollView>))
                found.scroll = static_cast<ScrollView*>(component.get());
        }
        return found;
    }

    // `panel` is the canvas around the node; null in the world.
    void Walk(Node& node, Panel* panel) {
        if (!node.Active() || !node.Alive()) return;
        const Found found = FindComponents(node);
        if (found.canvas) panel = EnterCanvas(node, *found.canvas, panel);
        if (found.group) {
            groups.push_back(found.group);
            AddStep(panel, {.kind = Step::Group, .group = found.group});
        }
        for (int i = 0; i < found.rendererCount; i++) AddRenderer(node, found.renderers[i], panel);
        if (found.scroll) AddStep(panel, {.kind = Step::Clip, .node = found.scroll->Viewport().Get()});
        WalkChildren(node, panel);
        if (found.scroll) AddStep(panel, {.kind = Step::EndClip});
        if (found.group) {
            groups.pop_back();
            AddStep(panel, {.kind = Step::EndGroup, .group = found.group});
        }
    }

    // Returns the canvas to which the node belongs: its own, or the one around it.
    Panel* EnterCanvas(Node& node, Canvas& canvas, Panel* outer) {
        if (outer) part.nested.push_back({&canvas, canvas.overrideSorting});
        const bool beginsPanel = !outer || canvas.overrideSorting;
        if (!beginsPanel) return outer;
        const bool inWorld = canvas.inWorld || (outer && outer->inWorld);
        Panel* begun = part.panels.emplace_back(new Panel{&canvas, inWorld, groups}).get();
        part.items.push_back({&node, nullptr, begun});
        return begun;
    }
    static void AddStep(Panel* panel, const Step& step) {
        if (panel) panel->steps.push_back(step);
    }
    void AddRenderer(Node& node, Renderer* renderer, Panel* panel) {
        if (panel)
            panel->steps.push_back({.kind = Step::Draw, .renderer = renderer, .node = &node});
        else
            part.items.push_back({&node, renderer});
    }
    void WalkChildren(Node& node, Panel* panel) {
        for (Node* child : node.Children()) {
            if (!Updates::IsDrawnSeparately(*child))
                Walk(*child, panel);
            else if (innerParts)
                innerParts->push_back(child);
        }
    }

    Part& part;
    std::vector<Node*>* innerParts;
    std::vector<CanvasGroup*> groups;
};

// Collects a part's items anew. Returns whether cameras or nested canvases may have come or gone.
bool CollectPart(Part& part, std::vector<Node*>* innerParts) {
    bool hadCameras = !part.cameras.empty();
    auto nested = std::move(part.nested);  // often still the same, as the bars of fighters lie in canvases
    part.number = Updates::DrawOrder(*part.node);
    PartItemCollector(part, innerParts);
    return hadCameras || !part.cameras.empty() || part.nested != nested;
}

void ListCamerasAndNestedCanvases() {
    State& state = SceneViewState();
    state.nested.clear();
    state.cameras.clear();
    for (auto& [node, part] : state.parts) {
        state.nested.insert(state.nested.end(), part.nested.begin(), part.nested.end());
        for (Camera* camera : part.cameras) state.cameras.push_back(camera);
    }
}

// What has changed since the last frame.
struct Changes {
    std::vector<Part*> outdated;    // to be collected anew
    std::vector<const Node*> gone;  // nodes of parts that are no more

    void MarkOutdated(Node* node) {
        Part& part = SceneViewState().parts[node];
        part.node = node;
        part.isGone = false;
        if (!part.isOutdated) outdated.push_back(&part);
        part.isOutdated = true;
    }
    void MarkGone(const Node* node) {
        auto known = SceneViewState().parts.find(node);
        if (known == SceneViewState().parts.end()) return;
        known->second.isGone = true;
        gone.push_back(node);
    }
};

// Forgets all parts, and begins again with the scene's roots.
void BeginAnew(Changes& changes) {
    Updates::changes.clear();
    SceneViewState().sorted.clear();
    SceneViewState().parts.clear();
    static std::vector<Node*> roots;  // static, so that it keeps its memory
    Scenes::Roots(roots);
    for (Node* root : roots) changes.MarkOutdated(root);
}

// Takes over what was noted since the last frame. Returns whether all parts are new.
bool TakeChanges(Changes& changes) {
    changes.outdated.clear();
    changes.gone.clear();
    bool isAllNew = Updates::allDrawingChanged;
    Updates::allDrawingChanged = false;
    if (isAllNew) BeginAnew(changes);
    for (auto& [node, isGone] : Updates::changes) {
        if (isGone)
            changes.MarkGone(node);
        else
            changes.MarkOutdated(const_cast<Node*>(node));
    }
    Updates::changes.clear();
    return isAllNew;
}

bool HadCamerasOrNestedCanvases(const std::vector<const Node*>& gone) {
    return std::ranges::any_of(gone, [](const Node* node) {
        const Part& part = SceneViewState().parts[node];
        return !part.cameras.empty() || !part.nested.empty();
    });
}

// Returns whether cameras or nested canvases may have come or gone.
bool CollectOutdatedParts(Changes& changes, bool isAllNew) {
    static std::vector<Node*> innerParts;  // static, so that it keeps its memory
    bool haveCanvasesChanged = false;
    // The list gets longer meanwhile if all is new, as parts can have parts within them. Otherwise those are known.
    for (std::size_t i = 0; i < changes.outdated.size(); i++) {
        Part& part = *changes.outdated[i];
        if (part.isGone) continue;
        innerParts.clear();
        haveCanvasesChanged |= CollectPart(part, isAllNew ? &innerParts : nullptr);
        for (Node* inner : innerParts) changes.MarkOutdated(inner);
    }
    return haveCanvasesChanged;
}

// Removes the items of outdated and gone parts, and adds the new ones at the end. Returns how many were kept.
std::ptrdiff_t ReplaceSortedItems(const std::vector<Part*>& outdated) {
    auto& sorted = SceneViewState().sorted;
    std::erase_if(sorted, [](auto& drawn) { return drawn.part->isOutdated || drawn.part->isGone; });
    const auto kept = std::ptrdiff_t(sorted.size());
    for (Part* part : outdated) {
        part->isOutdated = false;
        if (part->isGone) continue;
        for (int i = 0; i < int(part->items.size()); i++) sorted.push_back({part->items[std::size_t(i)], *part, i});
    }
    return kept;
}

void ForgetGoneParts(const std::vector<const Node*>& gone) {
    auto& parts = SceneViewState().parts;
    for (const Node* node : gone) {
        auto known = parts.find(node);
        if (known != parts.end() && known->second.isGone) parts.erase(known);  // it may have come back meanwhile
    }
}

// Collects the items of changed parts anew and puts them at the end of `sorted`. Returns how many items before them
// were kept, which are still in order.
std::ptrdiff_t Collect() {
    static Changes changes;  // static, so that its lists keep their memory
    const bool isAllNew = TakeChanges(changes);
    const bool haveCanvasesGone = HadCamerasOrNestedCanvases(changes.gone);
    const bool haveCanvasesChanged = CollectOutdatedParts(changes, isAllNew);
    const std::ptrdiff_t kept = ReplaceSortedItems(changes.outdated);
    ForgetGoneParts(changes.gone);
    if (isAllNew || haveCanvasesGone || haveCanvasesChanged) ListCamerasAndNestedCanvases();
    return kept;
}

// Returns a number that is smaller for a larger z. The bits of a float, read as a whole number, grow with its distance
// from 0.
std::uint32_t NumberOfDepth(float z) {
    constexpr std::uint32_t sign = 1u << 31;
    auto bits = std::bit_cast<std::uint32_t>(z + 0.f);  // + 0.f turns -0 into 0
    bool isNegative = bits & sign;
    return isNegative ? bits : ~bits & ~sign;
}

// Returns one number to sort by: panels on the screen come last, then layer, order and depth count. The camera looks
// along z, so what has a smaller z is nearer, and is drawn later.
std::uint64_t Place(bool onScreen, SortingLayer layer, int order, float z) {
    constexpr int most = 1 << 29;
    return std::uint64_t(onScreen) << 63 | std::uint64_t(layer) << 62 |
           std::uint64_t(Clamp(order, -most, most - 1) + most) << 32 | NumberOfDepth(z);
}

// Loads an item into the processor's cache before its turn comes.
void PrefetchItem(const std::vector<SortedItem>& sorted, std::size_t next) {
    if (next >= sorted.size()) return;
    auto& drawn = sorted[next];
    __builtin_prefetch(drawn.node);
    __builtin_prefetch(drawn.panel ? static_cast<const void*>(drawn.panel) : drawn.renderer);
}

// An insertion sort, because the items are nearly in order: few have changed their place, and not far.
void SortKeptItems(std::vector<SortedItem>::iterator begin, std::vector<SortedItem>::iterator end) {
    for (auto at = begin; at != end; ++at) {
        if (at == begin || !(*at < at[-1])) continue;
        SortedItem moved = *at;
        auto to = at;
        for (; to != begin && moved < to[-1]; --to) *to = to[-1];
        *to = moved;
    }
}

void UpdatePlaces() {
    State& state = SceneViewState();
    state.inWorld = 0;
    for (std::size_t i = 0; i < state.sorted.size(); i++) {
        PrefetchItem(state.sorted, i + 4);
        auto& drawn = state.sorted[i];
        const Panel* panel = drawn.panel;
        const bool onScreen = panel && !panel->inWorld;
        const float z = onScreen ? 0 : drawn.node->Position().z;
        drawn.place = panel ? Place(onScreen, panel->canvas->layer, panel->canvas->order, z)
                            : Place(onScreen, drawn.renderer->layer, drawn.renderer->order, z);
        state.inWorld += !onScreen;
    }
}

void Sort() {
    State& state = SceneViewState();
    const bool isOutdated = Updates::allDrawingChanged || !Updates::changes.empty();
    auto kept = isOutdated ? Collect() : std::ptrdiff_t(state.sorted.size());
    // Code may switch `overrideSorting` at any time, which decides what is a panel of its own.
    auto isSwitched = [](auto& one) { return one.first->overrideSorting != one.second; };
    if (std::any_of(state.nested.begin(), state.nested.end(), isSwitched)) {
        Updates::allDrawingChanged = true;
        kept = Collect();
    }
    UpdatePlaces();
    auto begin = state.sorted.begin(), added = begin + kept, end = state.sorted.end();
    SortKeptItems(begin, added);
    std::sort(added, end);
    std::inplace_merge(begin, added, end);
}

const Flat panelToScreen{1, 0, 0, 1, screenWidth / 2, screenHeight / 2};  // a panel's 0,0 is the screen's middle

// Loads the panel's next step into the processor's cache before its turn comes.
void PrefetchStepAfter(const Step& step, const Panel& panel) {
    if (&step == &panel.steps.back()) return;
    const Step& next = (&step)[1];
    __builtin_prefetch(next.node);
    __builtin_prefetch(next.renderer);
}

void PaintPanel(Painter& painter, const Panel& panel, const Flat& panelTransform) {
    float opacity = 1;
    std::vector<float> outerOpacities;
    for (auto* group : panel.groups) opacity *= group->alpha;
    for (auto& step : panel.steps) {
        PrefetchStepAfter(step, panel);  // only for speed
        painter.opacity = opacity;
        switch (step.kind) {
            case Step::Draw:
                if (opacity > 0) step.renderer->Draw(painter, panelTransform * step.node->WorldTransform2D());
                break;
            case Step::Clip:  // a list begins, which shows only what lies in its box
                painter.PushClip(
                    painter.ToPixels(panelTransform * step.node->WorldTransform2D(), step.node->LocalBox()));
                break;
            case Step::EndClip:
                painter.PopClip();
                break;
            case Step::Group:
                outerOpacities.push_back(opacity);
                opacity *= step.group->alpha;
                break;
            case Step::EndGroup:
                opacity = outerOpacities.back();
                outerOpacities.pop_back();
                break;
        }
    }
    painter.opacity = 1;
}

// `place` is where its node is drawn, and `visibleArea` what the camera shows.
bool IsOutOfSight(Renderer& renderer, const Flat& place, const Box& visibleArea) {
    const float distanceOutside = std::max(std::max(visibleArea.left - place.x, place.x - visibleArea.right),
                                           std::max(visibleArea.bottom - place.y, place.y - visibleArea.top));
    if (distanceOutside <= 0) return false;
    // Its middle is out of sight, but it may reach into view.
    const Box box = renderer.Bounds();
    const float farthestSide = std::max(std::max(std::fabs(box.left), std::fabs(box.right)),
                                        std::max(std::fabs(box.top), std::fabs(box.bottom)));
    const float scale = std::max(std::hypot(place.a, place.b), std::hypot(place.c, place.d));
    constexpr float forTurned = 1.5f;  // a turned box reaches up to 1.42 times as far as its sides are away
    return distanceOutside > farthestSide * scale * forTurned;
}

void PaintWorld(Painter& painter, const Camera& camera) {
    const Flat world = camera.WorldToScreenTransform();
    const Box visibleArea = camera.VisibleArea();
    State& state = SceneViewState();
    for (std::size_t i = 0; i < state.inWorld; i++) {
        PrefetchItem(state.sorted, i + 2);
        auto& drawn = state.sorted[i];
        const Panel* panel = drawn.panel;
        const bool isHidden = camera.hiddenLayers >> drawn.node->layer & 1;
        if (isHidden) continue;
        Guard(panel ? static_cast<const Component&>(*panel->canvas) : *drawn.renderer, [&] {
            const Vec2 shift = drawn.top->drawnAside, origin = world * shift;
            if (panel) return PaintPanel(painter, *panel, {world.a, world.b, world.c, world.d, origin.x, origin.y});
            Flat place = drawn.node->WorldTransform2D();
            place.x += shift.x;
            place.y += shift.y;
            if (!IsOutOfSight(*drawn.renderer, place, visibleArea)) drawn.renderer->Draw(painter, world * place);
        });
    }
}

}  // namespace

static void SortCameras() {
    auto drawingOrder = [](auto& camera) { return std::pair(camera->depth, camera->node->id); };
    std::sort(SceneViewState().cameras.begin(), SceneViewState().cameras.end(),
              [&](auto& a, auto& b) { return drawingOrder(a) < drawingOrder(b); });
}

// Draws the world in the part of the screen that belongs to the camera.
static void PaintView(Painter& painter, const Camera& camera) {
    const Box& view = camera.viewport;
    if (view.Width() <= 0 || view.Height() <= 0) return;
    const Box area{view.left * screenWidth, view.bottom * screenHeight, view.right * screenWidth,
                   view.top * screenHeight};
    painter.PushClip(painter.ToPixels({}, area));
    if (camera.background.a > 0) painter.Rectangle({}, area, camera.background);
    PaintWorld(painter, camera);
    painter.PopClip();
}

void SceneView::Paint(Painter& painter) {
    Layout::UpdateAll();
    Sort();
    const Flat screen = painter.View();
    SortCameras();
    for (auto& camera : SceneViewState().cameras) {
        if (camera->beforeDraw) Guard("camera", camera->beforeDraw);
        PaintView(painter, *camera);
    }
    painter.SetView(screen);
    // Panels on the screen always lie above the world, whatever `layer` and `order` its objects have.
    for (std::size_t i = SceneViewState().inWorld; i < SceneViewState().sorted.size(); i++) {
        const Panel& panel = *SceneViewState().sorted[i].panel;
        Guard(*panel.canvas, [&] { PaintPanel(painter, panel, panelToScreen); });
    }
    TextPrompt::PaintCurrent(painter);
}

static constexpr double maxNewArtMilliseconds = 8;

// Milliseconds that this frame has left for new art after `worked` milliseconds of other work. The first frame of a new
// scene leaves little.
static double MillisecondsLeftForNewArt(double worked) {
    constexpr double aFrame = 12, least = 2;
    return std::clamp(aFrame - worked, least, maxNewArtMilliseconds);
}
static double ThreadCpuMilliseconds() {  // milliseconds of this thread, without its waiting for the display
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
    static double lastShown = ThreadCpuMilliseconds();
    painter.Clear();
    painter.SetView(Screen::UnitsToPixelsTransform());
    if (!NewArt::HasSkippedArt()) Fonts::DropGlyphsIfTooMany();
    NewArt::SetTimeLimit(MillisecondsLeftForNewArt(ThreadCpuMilliseconds() - lastShown));
    Paint(painter);
    if (NewArt::HasSkippedArt())  // the last picture stays until all is there
        Screen::UploadPictures();
    else {
        Screen::Show(painter);
        Pages::RetryFreeUnusedPages();
    }
    lastShown = ThreadCpuMilliseconds();
}

bool SceneView::PreloadArt(Node& node) {
    if (!Screen::IsOpen()) return true;  // without a screen nothing will be seen
    static Painter aside;
    aside.Clear();
    aside.SetView(Screen::UnitsToPixelsTransform());
    NewArt::SetTimeLimit(maxNewArtMilliseconds);
    Ref<Camera> camera = node.IsWidget() ? Ref<Camera>() : Camera::Main();
    Flat base = camera ? camera->WorldToScreenTransform() : panelToScreen;
    auto walk = [&](auto& self, Node& at) -> void {
        for (auto& component : at.Components())
            if (auto* seen = dynamic_cast<Renderer*>(component.get()))
                Guard(at.name, [&] { seen->PreloadArt(aside, base * at.WorldTransform2D()); });
        for (Node* child : at.Children()) self(self, *child);
    };
    walk(walk, node);
    bool whole = !NewArt::HasSkippedArt();
    NewArt::SetTimeLimit(0);
    return whole;
}

void SceneView::Capture(const std::string& path) {
    constexpr bool hidden = true;
    if (!Screen::IsOpen()) Screen::Open("pictures", hidden);
    Painter painter;
    painter.SetView(Screen::UnitsToPixelsTransform());
    Fonts::DropGlyphsIfTooMany();
    NewArt::SetTimeLimit(0);
    Paint(painter);
    Screen::Capture(painter, path);
}

static Flat PanelToScreen(const Panel& panel) {
    Ref<Camera> camera = panel.inWorld ? Camera::Main() : Ref<Camera>();
    return camera ? camera->WorldToScreenTransform() : panelToScreen;
}

// Whether the point lies in the box that `m` has placed.
static bool IsInside(const Flat& m, const Box& box, Vec2 p) {
    float det = m.a * m.d - m.b * m.c;
    if (det == 0) return false;  // squeezed to a line
    // Undoes `m`: first its shift, then its turn and scale.
    Vec2 q{p.x - m.x, p.y - m.y};
    return box.Has({(q.x * m.d - q.y * m.c) / det, (q.y * m.a - q.x * m.b) / det});
}

// What the clips and groups around a widget do to it.
struct Surroundings {
    bool isClipped = false, usable = true, takesTouches = true;
    void Enter(const CanvasGroup& group) {
        usable &= group.interactable;
        takesTouches &= group.blocksRaycasts;
    }
    bool LetTouchesThrough() const { return !isClipped && takesTouches; }
};

static bool TakesTouch(Renderer& renderer, const Flat& base, Vec2 point) {
    auto* graphic = dynamic_cast<Graphic*>(&renderer);
    if (!graphic || !graphic->hit || !graphic->Alive()) return false;
    return IsInside(base * graphic->node->WorldTransform2D(), graphic->Bounds(), point);
}

// Finds the last drawn widget of a panel that takes touches at this point, and the list there if no widget of the list
// does.
static SceneView::Hit FindInPanel(const Panel& panel, Vec2 point) {
    const Flat panelTransform = PanelToScreen(panel);
    SceneView::Hit hit;
    Surroundings around;  // of the step that is looked at
    std::vector<Surroundings> outer;
    for (auto* group : panel.groups) around.Enter(*group);
    for (auto& step : panel.steps) {
        switch (step.kind) {
            case Step::Draw:
                // `list` is only for gaps between widgets. From a widget that lies in a list, the list is found as one
                // of its parents. Any other widget covers the list.
                if (around.LetTouchesThrough() && TakesTouch(*step.renderer, panelTransform, point))
                    hit = {.node = step.renderer->node, .usable = around.usable, .list = {}};
                break;
            case Step::Clip:  // a list begins, which shows only what lies in its box
                outer.push_back(around);
                around.isClipped |=
                    !IsInside(panelTransform * step.node->WorldTransform2D(), step.node->LocalBox(), point);
                if (around.LetTouchesThrough() && around.usable) hit.list = step.node;
                break;
            case Step::Group:
                outer.push_back(around);
                around.Enter(*step.group);
                break;
            case Step::EndClip:
            case Step::EndGroup:
                around = outer.back();
                outer.pop_back();
                break;
        }
    }
    return hit;
}

SceneView::Hit SceneView::At(Vec2 point) {
    Layout::UpdateAll();
    Sort();
    auto& sorted = SceneViewState().sorted;
    // A touch reaches panels on the screen before anything in the world.
    for (bool inWorld : {false, true})
        for (std::size_t i = sorted.size(); i-- > 0;) {
            const Panel* panel = sorted[i].panel;
            if (!panel || panel->inWorld != inWorld) continue;
            Ref<Raycaster> raycaster = sorted[i].node->Get<Raycaster>();
            if (!raycaster || !raycaster->Running()) continue;
            Hit hit = FindInPanel(*panel, point);
            if (hit.node) return hit;
        }
    return {};
}
bool SceneView::IsTappable(Node& widget) {
    Hit hit = At(MiddleOnScreen(widget));
    for (Ref<Node> at = hit.node; at; at = at->Parent())
        if (at.Get() == &widget) return hit.usable;
    return false;
}

Flat SceneView::NodeToScreenTransform(const Node& node) {
    const Canvas* outermost = nullptr;
    for (Ref<Node> at = const_cast<Node*>(&node); at; at = at->Parent())
        if (auto canvas = at->Get<Canvas>()) outermost = canvas.Get();
    bool isInWorld = !outermost || outermost->inWorld;
    Ref<Camera> camera = isInWorld ? Camera::Main() : Ref<Camera>();
    Flat place = node.WorldTransform2D();
    Vec3 drawn = node.DrawnPosition();
    place.x = drawn.x;
    place.y = drawn.y;
    return (camera ? camera->WorldToScreenTransform() : panelToScreen) * place;
}

static Vec2 Middle(Node& widget) {
    Layout::UpdateAll();
    if (!widget.IsWidget()) return {};
    Box box = widget.LocalBox();
    return {(box.left + box.right) / 2, (box.bottom + box.top) / 2};
}
Vec2 SceneView::MiddleOnScreen(Node& widget) {
    Vec2 middle = Middle(widget);
    return NodeToScreenTransform(widget) * middle;
}
Vec3 SceneView::MiddleInWorld(Node& widget) {
    Vec2 middle = Middle(widget);
    return widget.ToWorld({middle.x, middle.y, 0});
}

Box Renderer::Bounds() const { return {-.5f, -.5f, .5f, .5f}; }

Ref<Camera> Camera::Main() {
    static Ref<Camera> main;
    static unsigned knownVersion = ~0u;
    if (knownVersion == Node::structureVersion) return main;
    knownVersion = Node::structureVersion;
    main = {};
    for (auto& node : Node::FindAllTagged("MainCamera"))
        if (!main) main = node->Get<Camera>();
    if (!main) main = Node::FindComponent<Camera>();
    return main;
}

Flat Camera::WorldToScreenTransform() const {
    Vec3 at = node->Position();
    float height = viewport.Height() * screenHeight, scale = height / (2 * size);
    Vec2 middle{(viewport.left + viewport.right) / 2 * screenWidth,
                (viewport.bottom + viewport.top) / 2 * screenHeight};
    return {scale, 0, 0, scale, middle.x - at.x * scale, middle.y - at.y * scale};
}

Vec3 Camera::ScreenToWorld(Vec2 screen) const {
    Flat m = WorldToScreenTransform();
    return {(screen.x - m.x) / m.a, (screen.y - m.y) / m.d, node->Position().z};
}

Box Camera::VisibleArea() const {
    Vec3 at = node->Position();
    float half = size * viewport.Width() * screenWidth / std::max(viewport.Height() * screenHeight, 1.f);
    return {at.x - half, at.y - size, at.x + half, at.y + size};
}

}  // namespace engine
