#include "engine/ui/ScrollView.h"

#include "engine/core/Time.h"

namespace engine {

FIELDS(ScrollView, Control, content, viewport, horizontal, vertical, inertia, elasticity, bar, more)

Vec2 ScrollView::Room() const {
    Vec2 view = viewport ? viewport->Size() : node->Size(), all = content->Size();
    return {std::max(all.x - view.x, 0.f), std::max(all.y - view.y, 0.f)};
}

// Where the content's lower left corner lies, counted from that of the view: between -room and 0.
static Vec2 Corner(const Node& content, const Node& view) {
    Box inner = content.LocalBox(), outer = view.LocalBox();
    Vec3 at = content.LocalPosition();
    return {at.x + inner.left - outer.left, at.y + inner.bottom - outer.bottom};
}

Vec2 ScrollView::NormalizedPosition() const {
    Vec2 room = Room(), corner = Corner(*content, viewport ? *viewport : *node);
    return {room.x > 0 ? -corner.x / room.x : 0, room.y > 0 ? -corner.y / room.y : 1};
}

void ScrollView::SetNormalizedPosition(Vec2 position) {
    Vec2 room = Room(), corner = Corner(*content, *Viewport());
    Vec2 wantedCorner{-position.x * room.x, -position.y * room.y};
    Vec3 at = content->LocalPosition();
    if (horizontal) at.x += wantedCorner.x - corner.x;
    if (vertical) at.y += wantedCorner.y - corner.y;
    content->SetLocalPosition(at);
    Clamp();  // content that is smaller than the view stays at its start
}

bool ScrollView::StopScrolling(Ref<Node> touched) {
    constexpr float slowestSeen = 100;  // units a second; a slower list seems to stand still
    bool rolled = false;
    for (Ref<Node> at = touched; at; at = at->Parent())
        if (auto view = at->Get<ScrollView>()) {
            rolled |= !view->dragging && view->speed.Length() > slowestSeen;
            view->speed = view->moved = {};
        }
    return rolled;
}
void ScrollView::OnDragBegin(Pointer&) {
    dragging = true;
    onDragBegin.Run();
}
void ScrollView::OnDrag(Pointer& pointer) {
    Vec2 way{horizontal ? pointer.delta.x : 0, vertical ? pointer.delta.y : 0}, astray = Overscroll();
    constexpr float heavier = .5f;  // the content follows only so much when it is pulled further past its end
    if (astray.x * way.x > 0) way.x *= heavier;
    if (astray.y * way.y > 0) way.y *= heavier;
    content->SetLocalPosition(content->LocalPosition() + Vec3(way));
    moved = moved + way;
    if (elasticity <= 0) Clamp();
}
void ScrollView::OnDragEnd(Pointer&) {
    dragging = false;
    onDragEnd.Run();
}

Vec2 ScrollView::Overscroll() const {
    const Node& view = viewport ? *viewport : *node;
    Vec2 room = Room();
    Vec2 corner = Corner(*content, view);
    Vec2 seen = view.Size();
    Vec2 all = content->Size();
    // The nearest place where the corner may rest. Content smaller than the view stays at its start: left and top.
    float restX = all.x < seen.x ? 0 : engine::Clamp(corner.x, -room.x, 0.f);
    float restY = all.y < seen.y ? seen.y - all.y : engine::Clamp(corner.y, -room.y, 0.f);
    return {horizontal ? corner.x - restX : 0, vertical ? corner.y - restY : 0};
}
Vec2 ScrollView::DistancePulledPastEnd() const {
    Vec2 astray = Overscroll();
    return {-astray.x, astray.y};
}
void ScrollView::Clamp() {
    if (Vec2 astray = Overscroll(); !(astray == Vec2()))
        content->SetLocalPosition(content->LocalPosition() - Vec3(astray));
}

// Averages the finger's speed over some frames, because its moves come unevenly. If the finger rests before it is
// lifted, the list does not roll on.
void ScrollView::MeasureDragSpeed() {
    constexpr float newest = .4f;
    if (Time::unscaledDelta <= 0) return;
    speed = speed * (1 - newest) + moved * (newest / Time::unscaledDelta);
    moved = {};
}

void ScrollView::ApplyInertiaOrSpringBack() {
    Vec2 astray = Overscroll();
    if (elasticity > 0 && astray.Length() > 1) {
        speed = {};
        float back = 1 - std::pow(.05f, Time::unscaledDelta / elasticity);  // 5 % are left after `elasticity` seconds
        content->SetLocalPosition(content->LocalPosition() - Vec3(astray * back));
        return;
    }
    constexpr float slowest = 5;
    if (inertia && speed.Length() > slowest) {
        content->SetLocalPosition(content->LocalPosition() + Vec3(speed * Time::unscaledDelta));
        bool isPastEnd = Overscroll() != Vec2();
        speed = isPastEnd ? Vec2() : speed * std::pow(.05f, Time::unscaledDelta);  // 5 % are left after a second
    }
    Clamp();
}

void ScrollView::OnLateFrame() {
    if (!content) return;
    if (dragging)
        MeasureDragSpeed();
    else
        ApplyInertiaOrSpringBack();
    constexpr float lessThanARow = 40;
    float hiddenBelow = -Corner(*content, *Viewport()).y;
    if (more) more->SetActive(hiddenBelow > lessThanARow);
    if (!bar || bar->ChildCount() == 0) return;
    Ref<Node> thumb = bar->Child(0);
    float seenPart = std::min(1.f, Viewport()->Size().y / std::max(content->Size().y, 1.f));
    float foot = NormalizedPosition().y * (1 - seenPart);
    thumb->SetRect({.anchorMin = {0, foot}, .anchorMax = {1, foot + seenPart}, .sizeDelta = {0, 0}});
}

}  // namespace engine
