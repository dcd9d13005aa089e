#include "engine/ui/Input.h"

#include <set>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Controls.h"
#include "engine/ui/SceneView.h"

namespace engine {

float Input::dragThreshold = 12;
std::function<Ref<Node>(Vec3)> Input::inWorld;
std::string Keyboard::text;
bool Keyboard::done, Keyboard::cancelled, Keyboard::open;

namespace {

struct Finger {
    Pointer pointer;
    bool isDrag = false, inside = true;
    Ref<Control> pressed, dragged;  // who got the press, and who gets the drag
};
struct State {
    std::map<int, Finger> fingers;
    std::vector<Touch> touches;
    std::set<std::string, std::less<>> pressed, held, forStep;  // forStep: not yet seen by a fixed step
    std::map<std::string, Ref<Node>, std::less<>> standIns;
    std::int64_t frame = 0;
    bool stepped = false;
};
State& S() {
    static auto& state = *new State;
    return state;
}

// The nearest control from here upwards that handles this kind.
Ref<Control> Handler(Ref<Node> from, int kind) {
    for (Ref<Node> at = from; at; at = at->Parent())
        for (auto& control : at->GetAll<Control>())
            if (control->Handles() & kind && control->Enabled()) return control;
    return {};
}

SceneView::Hit Find(Vec2 at) {
    SceneView::Hit hit = SceneView::At(at);
    if (hit.node || !Input::inWorld) return hit;
    if (Ref<Camera> camera = Camera::Main()) return {Input::inWorld(camera->ScreenToWorld(at)), true};
    return hit;
}

void Send(Ref<Control> to, void (Control::*event)(Pointer&), Pointer& pointer) {
    if (to) Guard(std::string(to->info->name) + " of " + to->node->name, [&] { ((*to).*event)(pointer); });
}

void Begin(Finger& finger) {
    SceneView::Hit hit = Find(finger.pointer.screen);
    InputField::Unfocus(hit.node);
    if (!hit.usable || !hit.node) return;
    finger.pointer.pressed = hit.node;
    finger.pressed = Handler(hit.node, Control::Down | Control::Click);
    Send(Handler(hit.node, Control::Down), &Control::OnDown, finger.pointer);
}

void Move(Finger& finger) {
    Pointer& pointer = finger.pointer;
    if (!finger.isDrag && (pointer.screen - pointer.start).Length() > Input::dragThreshold) {
        finger.isDrag = true;
        finger.dragged = Handler(pointer.pressed, Control::Drag);
        if (finger.dragged) {
            pointer.dragged = finger.dragged->node;
            Send(finger.dragged, &Control::OnDragBegin, pointer);
        }
    }
    if (finger.dragged) Send(finger.dragged, &Control::OnDrag, pointer);
    if (finger.inside && finger.pressed) {
        Ref<Node> over = Find(pointer.screen).node;
        finger.inside = over && Handler(over, Control::Down | Control::Click) == finger.pressed;
        if (!finger.inside) Send(finger.pressed, &Control::OnExit, pointer);
    }
}

void End(Finger& finger, bool cancelled) {
    Pointer& pointer = finger.pointer;
    if (finger.pressed) Send(Handler(pointer.pressed, Control::Up), &Control::OnUp, pointer);
    if (finger.dragged) {
        Ref<Control> under = Handler(Find(pointer.screen).node, Control::Drop);
        if (under && !cancelled) Send(under, &Control::OnDrop, pointer);
        Send(finger.dragged, &Control::OnDragEnd, pointer);
    } else if (finger.inside && !cancelled) {
        Ref<Control> clicked = Handler(pointer.pressed, Control::Click);
        if (clicked && Handler(Find(pointer.screen).node, Control::Click) == clicked)
            Send(clicked, &Control::OnClick, pointer);
    }
}

}  // namespace

Vec2 Control::ToLocal(Vec2 p) const {
    Flat m = SceneView::Placement(*node);
    float det = m.a * m.d - m.b * m.c;
    Vec2 q{p.x - m.x, p.y - m.y};
    return {(q.x * m.d - q.y * m.c) / det, (q.y * m.a - q.x * m.b) / det};
}

int Input::TouchCount() { return int(S().touches.size()); }
const Touch& Input::GetTouch(int index) {
    if (index < 0 || index >= TouchCount()) Fail("there is no touch " + std::to_string(index));
    return S().touches[std::size_t(index)];
}
bool Input::Pressed(std::string_view key) { return (Time::inFixedStep ? S().forStep : S().pressed).count(key) > 0; }
bool Input::Held(std::string_view key) { return S().held.count(key) > 0; }
void Input::StandFor(std::string_view key, Ref<Node> widget) { S().standIns[std::string(key)] = widget; }

void Input::Feed(const ScreenEvents& events) {
    State& s = S();
    s.pressed.clear();
    std::erase_if(s.touches, [](Touch& touch) {
        return touch.phase == TouchEvent::Phase::End || touch.phase == TouchEvent::Phase::Cancel;
    });
    for (auto& touch : s.touches) touch.phase = TouchEvent::Phase::Move, touch.delta = {};
    auto touches = events.touches;
    for (auto& key : events.keys) {
        auto standIn = s.standIns.find(key.key);
        bool typing = InputField::Focused() || Keyboard::IsOpen();
        if (standIn != s.standIns.end() && standIn->second && !typing)
            touches.push_back({1000 + int(std::distance(s.standIns.begin(), standIn)),
                               key.down ? TouchEvent::Phase::Begin : TouchEvent::Phase::End,
                               SceneView::OnScreen(*standIn->second)});
        if (key.down)
            s.pressed.insert(key.key), s.held.insert(key.key), s.forStep.insert(key.key);
        else
            s.held.erase(key.key);
    }
    for (auto& touch : touches) {
        Finger& finger = s.fingers[touch.finger];
        Pointer& pointer = finger.pointer;
        if (touch.phase == TouchEvent::Phase::Begin)
            finger = {}, pointer.finger = touch.finger, pointer.start = pointer.screen = touch.at;
        pointer.delta = touch.at - pointer.screen;
        pointer.screen = touch.at;
        auto shown =
            std::find_if(s.touches.begin(), s.touches.end(), [&](auto& one) { return one.finger == touch.finger; });
        if (shown == s.touches.end()) shown = s.touches.insert(shown, Touch{touch.finger});
        // A tap within one frame is still seen as a begin.
        if (shown->phase != TouchEvent::Phase::Begin || touch.phase == TouchEvent::Phase::Begin)
            shown->phase = touch.phase;
        shown->position = touch.at, shown->delta = shown->delta + pointer.delta;
        if (touch.phase == TouchEvent::Phase::Begin)
            Begin(finger);
        else if (touch.phase == TouchEvent::Phase::Move)
            Move(finger);
        else {
            End(finger, touch.phase == TouchEvent::Phase::Cancel);
            s.fingers.erase(touch.finger);
        }
    }
    if (Keyboard::IsOpen()) {
        Keyboard::text += events.text;
        if (events.backspace) InputField::DropLast(Keyboard::text);
        if (events.enter) Keyboard::done = true, Keyboard::open = false;
        if (s.pressed.erase("Escape")) Keyboard::cancelled = true, Keyboard::open = false;
    } else
        InputField::Feed(events);
}

void Input::Start() {
    static bool started = false;
    if (std::exchange(started, true)) return;
    Loop::On(Loop::Phase::Deliver, [] {
        ScreenEvents events = Screen::Poll();
        if (events.quit) Loop::Quit();
        if (events.hidden) Loop::SetPaused(true);
        if (events.shown) Loop::SetPaused(false);
        if (Screen::IsOpen() && !Screen::IsHidden()) Feed(events);
    });
    Loop::On(Loop::Phase::Move, [] { S().stepped = true; });
    Loop::On(Loop::Phase::End, [] {
        if (std::exchange(S().stepped, false)) S().forStep.clear();
    });
}

// --- Fingers of tests

static void Touch1(TouchEvent::Phase phase, Vec2 at) {
    ScreenEvents events;
    events.touches.push_back({0, phase, at});
    Input::Feed(events);
    Loop::Step();
}

void Input::TapAt(Vec2 at) {
    Touch1(TouchEvent::Phase::Begin, at);
    Touch1(TouchEvent::Phase::End, at);
    Feed({});
}

void Input::Tap(Ref<Node> widget) {
    if (!widget) Fail("there is nothing to tap");
    if (!widget->Active()) Fail(widget->name + " is hidden and cannot be tapped");
    Vec2 at = SceneView::OnScreen(*widget);
    if (at.x < 0 || at.y < 0 || at.x > screenWidth || at.y > screenHeight)
        Fail(widget->name + " lies outside the screen");
    SceneView::Hit hit = Find(at);
    bool mine = false;
    for (Ref<Node> up = hit.node; up; up = up->Parent()) mine |= up == widget;
    if (!mine)
        Fail(widget->name + " cannot be tapped, " +
             (hit.node ? hit.node->name + " covers it" : "nothing there takes touches"));
    if (!hit.usable) Fail(widget->name + " is blocked now");
    TapAt(at);
}
void Input::Tap(std::string_view name) {
    Ref<Node> widget = Node::FindActive(name);
    if (!widget) Fail("there is no " + std::string(name) + " to tap");
    Tap(widget);
}

void Input::Swipe(Vec2 from, Vec2 to, int frames) {
    Touch1(TouchEvent::Phase::Begin, from);
    for (int i = 1; i <= frames; i++) Touch1(TouchEvent::Phase::Move, from + (to - from) * (float(i) / float(frames)));
    Touch1(TouchEvent::Phase::End, to);
    Feed({});
}

void Input::Press(std::string_view key, int frames) {
    ScreenEvents events;
    events.keys.push_back({std::string(key), true});
    Feed(events);
    Loop::Run(frames);
    events.keys[0].down = false;
    Feed(events);
    Loop::Step();
}

void Input::Type(std::string_view text) {
    ScreenEvents events;
    events.text = text;
    Feed(events);
    Loop::Step();
    Feed({});
}

void Keyboard::Open(std::string_view start) { text = start, done = cancelled = false, open = true; }
bool Keyboard::IsOpen() { return open; }

}  // namespace engine
