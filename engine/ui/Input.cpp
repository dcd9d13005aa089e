#include "engine/ui/Input.h"

#include <set>

#include "engine/core/Loop.h"
#include "engine/core/NodePaths.h"
#include "engine/core/Time.h"
#include "engine/device/Device.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Controls.h"
#include "engine/ui/SceneView.h"
#include "engine/ui/ScrollView.h"

namespace engine {

float Input::dragThreshold = 12;

namespace {

struct Finger {
    Pointer pointer;
    Ref<Node> clickTarget, upTarget, exitTarget, dragTarget;  // nodes that get its click, up, exit and drag
    Ref<Node> list;           // the list under the finger, if it touches a gap between rows
    bool isDragging = false;  // it has moved too far for a tap
    bool hasDragged = false;  // it has dragged something, which may be gone by now
    bool isInside = true;     // it has never left the widget that it pressed
};
struct KeyBinding {
    int finger;  // the number of the finger that the key stands for
    Ref<Node> widget;
    bool held = false;
};
struct LastTap {
    Ref<Node> clicked;
    Vec2 at;
    std::int64_t frame = -doubleTapFrames;
    static constexpr int doubleTapFrames = 18;  // a second tap within so many frames makes a double tap
    static constexpr float doubleTapDistance = 40;
};
struct State {
    std::map<int, Finger> fingers;
    LastTap tapped;
    std::vector<Touch> touches;
    std::set<std::string, std::less<>> pressed, held;
    // By key: number of the last fixed step before it went down.
    std::map<std::string, std::int64_t, std::less<>> lastFixedStepBeforePress;
    std::map<std::string, KeyBinding, std::less<>> keyBindings;
};
State& InputState() {
    static auto& state = *new State;
    return state;
}

bool IsWithin(Ref<Node> inner, const Ref<Node>& outer) {
    while (inner && inner != outer) inner = inner->Parent();
    return inner && outer;
}

bool Takes(const Ref<Control>& control, int kind) {
    return control && control->IsEnabled() && control->HandledEvents() & kind;
}

// The nearest node from here upwards with a control that handles this kind.
Ref<Node> FindHandler(Ref<Node> from, int kind) {
    for (Ref<Node> at = from; at; at = at->Parent())
        for (auto& control : at->GetAll<Control>())
            if (Takes(control, kind)) return at;
    return {};
}

SceneView::Hit Find(Vec2 at) {
    if (!Box{0, 0, screenWidth, screenHeight}.Has(at)) return {};  // on the black bands beside the picture
    SceneView::Hit hit = SceneView::At(at);
    if (hit.node || !Input::inWorld) return hit;
    if (Ref<Camera> camera = Camera::Main()) return {.node = Input::inWorld(camera->ScreenToWorld(at)), .usable = true};
    return hit;
}

void Send(const Ref<Node>& to, int kind, void (Control::*event)(Pointer&), Pointer& pointer) {
    if (!to) return;
    for (auto& control : to->GetAll<Control>())
        if (Takes(control, kind))
            Guard(std::string(control->info->name) + " of " + to->name, [&] { ((*control).*event)(pointer); });
}

// Whether this is the second half of a double tap on a place where the first half has opened or closed something. It
// was meant for the widget that was there before, so it does nothing.
bool IsStrayDoubleTap(const Finger& finger) {
    const LastTap& before = InputState().tapped;
    std::int64_t framesSince = Time::frame - before.frame;
    bool isDoubleTap = framesSince < LastTap::doubleTapFrames &&
                       (finger.pointer.screen - before.at).Length() < LastTap::doubleTapDistance;
    bool isTooEarlyToSee = framesSince == 0;  // what the first half has changed
    return isDoubleTap && (isTooEarlyToSee || finger.clickTarget != before.clicked);
}

void Begin(Finger& finger) {
    SceneView::Hit hit = Find(finger.pointer.screen);
    InputField::UnfocusUnlessTouched(hit.node);
    DropDown::CloseUnlessTouched(hit.node);
    if (!hit.usable || !hit.node) return;
    finger.list = FindHandler(hit.list, Control::Drag);
    bool stopsList = ScrollView::StopScrolling(finger.list ? finger.list : hit.node);
    finger.pointer.pressed = hit.node;
    finger.clickTarget = FindHandler(hit.node, Control::Click);
    if (stopsList || IsStrayDoubleTap(finger)) finger.clickTarget = {};
    finger.upTarget = FindHandler(hit.node, Control::Up);
    finger.exitTarget = FindHandler(hit.node, Control::Exit);
    Send(FindHandler(hit.node, Control::Down), Control::Down, &Control::OnDown, finger.pointer);
}

void Move(Finger& finger) {
    Pointer& pointer = finger.pointer;
    if (!finger.isDragging && (pointer.screen - pointer.start).Length() > Input::dragThreshold) {
        finger.isDragging = true;
        finger.dragTarget = FindHandler(pointer.pressed, Control::Drag);
        bool isListInnermost = finger.list && (!finger.dragTarget || IsWithin(finger.list, finger.dragTarget));
        if (isListInnermost) finger.dragTarget = finger.list;
        pointer.dragged = finger.dragTarget;
        finger.hasDragged = bool(finger.dragTarget);
        Send(finger.dragTarget, Control::Drag, &Control::OnDragBegin, pointer);
    }
    Send(finger.dragTarget, Control::Drag, &Control::OnDrag, pointer);
    Ref<Node> pressed = finger.exitTarget ? finger.exitTarget : finger.clickTarget;
    bool leavesIt = finger.isInside && pressed && !IsWithin(Find(pointer.screen).node, pressed);
    if (!leavesIt) return;
    finger.isInside = false;
    Send(finger.exitTarget, Control::Exit, &Control::OnExit, pointer);
}

void End(Finger& finger, bool cancelled) {
    Pointer& pointer = finger.pointer;
    SceneView::Hit under = cancelled ? SceneView::Hit() : Find(pointer.screen);
    if (!under.usable) under.node = {};
    auto isClick = [&] {  // it goes up on what it pressed, and has never left it
        return finger.isInside && finger.clickTarget && FindHandler(under.node, Control::Click) == finger.clickTarget;
    };
    Send(finger.upTarget, Control::Up, &Control::OnUp, pointer);
    if (finger.hasDragged) {
        Send(FindHandler(under.node, Control::Drop), Control::Drop, &Control::OnDrop, pointer);
        Send(finger.dragTarget, Control::Drag, &Control::OnDragEnd, pointer);
    } else if (isClick()) {
        InputState().tapped = {finger.clickTarget, pointer.screen, Time::frame};
        Send(finger.clickTarget, Control::Click, &Control::OnClick, pointer);
    }
    if (finger.isInside) Send(finger.exitTarget, Control::Exit, &Control::OnExit, pointer);
}

// A key bound to a widget presses that widget only, not what covers it.
void PressBoundWidget(KeyBinding& binding, std::vector<TouchEvent>& touches) {
    if (!binding.widget || !binding.widget->Active()) return;
    Vec2 at = SceneView::MiddleOnScreen(*binding.widget);
    if (!IsWithin(Find(at).node, binding.widget)) return;
    binding.held = true;
    touches.push_back({binding.finger, TouchEvent::Phase::Begin, at});
}

void ReleaseBoundWidget(KeyBinding& binding, std::vector<TouchEvent>& touches) {
    if (binding.held)
        touches.push_back(
            {binding.finger, TouchEvent::Phase::End, InputState().fingers[binding.finger].pointer.screen});
    binding.held = false;
}

// While the player types, keys belong to the text. Only Escape ends it.
bool TakesKeyForTyping(const std::string& key) {
    if (auto keyboard = TextPrompt::Current()) {
        if (key == "Escape") keyboard->Close();
        return true;
    }
    if (!InputField::FocusedField()) return false;
    if (key == "Escape") InputField::UnfocusUnlessTouched({});
    return true;
}

void ReadKeys(const ScreenEvents& events, std::vector<TouchEvent>& touches) {
    State& state = InputState();
    state.pressed.clear();
    for (auto& key : events.keys) {
        auto bound = state.keyBindings.find(key.key);
        const bool isBound = bound != state.keyBindings.end();
        if (!key.down) {
            state.held.erase(key.key);
            if (isBound) ReleaseBoundWidget(bound->second, touches);
            continue;
        }
        if (TakesKeyForTyping(key.key)) continue;
        state.pressed.insert(key.key);
        state.held.insert(key.key);
        state.lastFixedStepBeforePress[key.key] = Time::fixedStepCount;
        if (isBound) PressBoundWidget(bound->second, touches);
    }
}

// Updates what GetTouch returns in this frame.
void ReportTouch(const TouchEvent& touch, Vec2 movement) {
    auto& touches = InputState().touches;
    auto reported = std::ranges::find(touches, touch.finger, &Touch::finger);
    if (reported == touches.end()) reported = touches.insert(reported, Touch{touch.finger});
    // A tap within one frame is reported as a begin; its end comes in the next.
    if (reported->phase != TouchEvent::Phase::Begin) reported->phase = touch.phase;
    reported->position = touch.at;
    reported->delta = reported->delta + movement;
}

void ReadTouch(const TouchEvent& touch) {
    Finger& finger = InputState().fingers[touch.finger];
    Pointer& pointer = finger.pointer;
    if (touch.phase == TouchEvent::Phase::Begin) {
        finger = {};
        pointer.finger = touch.finger;
        pointer.start = pointer.screen = touch.at;
    }
    pointer.delta = touch.at - pointer.screen;
    pointer.screen = touch.at;
    ReportTouch(touch, pointer.delta);
    if (touch.phase == TouchEvent::Phase::Begin)
        Begin(finger);
    else if (touch.phase == TouchEvent::Phase::Move)
        Move(finger);
    else {
        End(finger, touch.phase == TouchEvent::Phase::Cancel);
        InputState().fingers.erase(touch.finger);
    }
}

}  // namespace

Vec2 Control::ToLocal(Vec2 onScreen) const {
    Flat m = SceneView::NodeToScreenTransform(*node);
    // Undoes `m`: first its shift, then its turn and scale.
    Vec2 q{onScreen.x - m.x, onScreen.y - m.y};
    float det = m.a * m.d - m.b * m.c;
    return {(q.x * m.d - q.y * m.c) / det, (q.y * m.a - q.x * m.b) / det};
}

int Input::TouchCount() { return int(InputState().touches.size()); }
const Touch& Input::GetTouch(int index) {
    if (index < 0 || index >= TouchCount()) Fail("there is no touch " + std::to_string(index));
    return InputState().touches[std::size_t(index)];
}
bool Input::Pressed(std::string_view key) {
    if (!Time::isInFixedStep) return InputState().pressed.count(key) > 0;
    auto last = InputState().lastFixedStepBeforePress.find(key);
    return last != InputState().lastFixedStepBeforePress.end() && last->second + 1 == Time::fixedStepCount;
}
bool Input::Held(std::string_view key) { return InputState().held.count(key) > 0; }
void Input::BindKey(std::string_view key, Ref<Node> widget) {
    constexpr int firstFinger = 1000;  // no real finger has such a number
    auto& all = InputState().keyBindings;
    auto [bound, isNew] = all.try_emplace(std::string(key), KeyBinding{firstFinger + int(all.size())});
    bound->second.widget = widget;
}
void Input::PressIfUnderFinger(const Ref<Node>& widget) {
    for (auto& [id, finger] : InputState().fingers) {
        Vec2 at = finger.pointer.screen;
        bool holdsSomething =
            finger.clickTarget || finger.upTarget || finger.exitTarget || finger.dragTarget || finger.list;
        bool holdsAnother = holdsSomething && finger.upTarget != widget;
        if (holdsAnother || !IsWithin(Find(at).node, widget)) continue;
        finger = {};
        finger.pointer.finger = id;
        finger.pointer.start = finger.pointer.screen = at;
        Begin(finger);
    }
}

// Removes touches whose end has been reported. The others go on, or end now.
static void UpdateReportedTouches() {
    State& state = InputState();
    std::erase_if(state.touches, [](Touch& touch) {
        return touch.phase == TouchEvent::Phase::End || touch.phase == TouchEvent::Phase::Cancel;
    });
    for (auto& touch : state.touches) {
        const bool isStillDown = state.fingers.contains(touch.finger);
        touch.phase = isStillDown ? TouchEvent::Phase::Move : TouchEvent::Phase::End;
        touch.delta = {};
    }
}

void Input::ProcessEvents(const ScreenEvents& events) {
    UpdateReportedTouches();
    auto keyboard = TextPrompt::Current();
    if (!keyboard && !InputField::FocusedField()) Device::ShowKeyboard(false);
    auto touches = events.touches;
    ReadKeys(events, touches);
    for (auto& touch : touches) ReadTouch(touch);
    if (!keyboard) return InputField::ProcessEvents(events);
    if (!keyboard->IsOpen()) return;
    keyboard->text += events.text;
    if (events.backspace) InputField::RemoveLastLetter(keyboard->text);
    keyboard->done = events.enter;
}

// When the app is put aside, nobody tells it that the fingers and keys have left.
static void ReleaseAll() {
    auto fingers = InputState().fingers;
    for (auto& [id, finger] : fingers) ReadTouch({id, TouchEvent::Phase::Cancel, finger.pointer.screen});
    InputState().held.clear();
    for (auto& [key, binding] : InputState().keyBindings) binding.held = false;
}

void Input::Start() {
    static bool started = false;
    if (started) return;
    started = true;
    Loop::On(Loop::Phase::Receive, [] {
        ScreenEvents events = Screen::Poll();
        if (events.quit) Loop::Quit();
        if (events.hidden) {
            ReleaseAll();
            Loop::SetPaused(true);
        }
        if (events.shown) Loop::SetPaused(false);
        if (Screen::IsOpen() && !Screen::IsHidden()) ProcessEvents(events);
    });
}

// --- Touches and keys that tests make

static void SendTouch(TouchEvent::Phase phase, Vec2 at) {
    ScreenEvents events;
    events.touches.push_back({.finger = 0, .phase = phase, .at = at});
    Input::ProcessEvents(events);
    Loop::Step();
}

void Input::TapAt(Vec2 at) {
    // Without this, a test's tap could count as the second half of a double tap, or only stop a rolling list.
    InputState().tapped = {};
    ScrollView::StopScrolling(Find(at).node);
    SendTouch(TouchEvent::Phase::Begin, at);
    SendTouch(TouchEvent::Phase::End, at);
    ProcessEvents({});
}

static std::string PathOf(const Node& node) {
    Ref<Node> parent = node.Parent();
    return (parent ? PathOf(*parent) : "") + "/" + node.name;
}

// Why a finger cannot reach the widget; empty if it can.
static std::string WhyNotTappable(Node& widget) {
    if (!widget.Active()) return "is hidden and cannot be tapped";
    Vec2 at = SceneView::MiddleOnScreen(widget);
    if (at.x < 0 || at.y < 0 || at.x > screenWidth || at.y > screenHeight) return "lies outside the screen";
    SceneView::Hit hit = Find(at);
    if (!IsWithin(hit.node, &widget))
        return "cannot be tapped, " + (hit.node ? PathOf(*hit.node) + " covers it" : "nothing there takes touches");
    return hit.usable ? "" : "is blocked now";
}

void Input::Tap(Ref<Node> widget) {
    if (!widget) Fail("there is nothing to tap");
    if (std::string why = WhyNotTappable(*widget); !why.empty()) Fail(PathOf(*widget) + " " + why);
    TapAt(SceneView::MiddleOnScreen(*widget));
}

// Several panels can have a widget of one name: the one that a finger reaches is meant.
void Input::Tap(std::string_view name) {
    List<Ref<Node>> all;
    ForEachActiveNodeMatchingPath(name, [&](Node& node) {
        if (!all.Contains(&node)) all.Add(&node);
        return false;
    });
    if (all.empty()) Fail("there is no " + std::string(name) + " to tap");
    for (auto& widget : all)
        if (WhyNotTappable(*widget).empty()) return Tap(widget);
    Tap(all[0]);
}

void Input::Swipe(Vec2 from, Vec2 to, int frames) {
    SendTouch(TouchEvent::Phase::Begin, from);
    for (int i = 1; i <= frames; i++)
        SendTouch(TouchEvent::Phase::Move, from + (to - from) * (float(i) / float(frames)));
    SendTouch(TouchEvent::Phase::End, to);
    ProcessEvents({});
}

void Input::Press(std::string_view key, int frames) {
    ScreenEvents events;
    events.keys.push_back({std::string(key), true});
    ProcessEvents(events);
    Loop::Step();
    for (; frames > 1; frames--) {
        ProcessEvents({});
        Loop::Step();
    }
    events.keys[0].down = false;
    ProcessEvents(events);
    Loop::Step();
}

void Input::Type(std::string_view text) {
    ScreenEvents events;
    events.text = text;
    ProcessEvents(events);
    Loop::Step();
    ProcessEvents({});
}

// --- Keyboard

static std::weak_ptr<TextPrompt> current;

std::shared_ptr<TextPrompt> TextPrompt::Current() {
    auto keyboard = current.lock();
    return keyboard && keyboard->IsOpen() ? keyboard : nullptr;
}
std::shared_ptr<TextPrompt> TextPrompt::Open(std::string text) {
    if (auto before = Current()) before->Close();
    auto keyboard = std::make_shared<TextPrompt>();
    keyboard->text = std::move(text);
    current = keyboard;
    Device::ShowKeyboard(true);
    return keyboard;
}

void TextPrompt::PaintCurrent(Painter& painter) {
    auto keyboard = Current();
    if (!keyboard) return;
    constexpr float height = 88, margin = 24;
    painter.Rectangle({}, {0, 0, screenWidth, height}, Color::Hex(0x12343b, .96f));
    painter.Rectangle({}, {margin, 12, screenWidth - margin, height - 12}, Color::Hex(0xf5ead0));
    TextStyle style;
    style.size = 28;
    style.rich = style.wrap = false;
    style.align = TextAlign::MiddleLeft;
    std::string shown = keyboard->text + "|";
    float room = screenWidth - 4 * margin, tooLong = TextLayout::PreferredSize(shown, style).x - room;
    painter.PushClip(painter.ToPixels({}, {margin, 0, screenWidth - margin, height}));
    Flat place{1, 0, 0, 1, 2 * margin - std::max(tooLong, 0.f), 0};  // what is being typed stays in sight
    TextLayout(shown, style, {room, height}).Paint(painter, place, Color::Hex(0x2b2118));
    painter.PopClip();
}

}  // namespace engine
