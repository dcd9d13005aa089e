#include "game/flow/guide/HandTutorialScreen.h"

#include "engine/ui/Camera.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "engine/world/Shape.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"

FIELDS(HandTutorialScreen, Component, shade, sides, handObject, textContainer, handMessageText, SkipGuide, Hand)
CALLS(HandTutorialScreen, OnSkipClick)

static bool Within(Ref<Node> inner, const Node& outer) {
    while (inner && inner.Get() != &outer) inner = inner->Parent();
    return bool(inner);
}

// --- Where it is

// Somebody in the world is as large as the shape that takes touches.
static Box OnScreen(Node& target) {
    if (target.HasRect()) {
        Flat place = SceneView::Placement(target);
        Box own = target.LocalBox();
        Vec2 a = place * Vec2{own.left, own.bottom}, b = place * Vec2{own.right, own.top};
        return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
    }
    auto shape = target.Get<Shape>();
    auto camera = Camera::Main();
    if (!shape || !camera) return {};
    auto& now = shape->Now();
    Vec3 half = now.box ? now.half : Vec3{now.round, now.round, 0};
    Vec2 a = camera->WorldToScreen(now.a - half), b = camera->WorldToScreen((now.box ? now.a : now.b) + half);
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

bool HandTutorialScreen::Reaches(Node& target) {
    if (!target.Active()) return false;
    for (auto& side : sides) side->hit = false;
    SceneView::OnScreen(target);  // its panel may not be laid out yet
    Box at = OnScreen(target);
    Vec2 middle{(at.left + at.right) / 2, (at.bottom + at.top) / 2};
    SceneView::Hit hit = SceneView::At(middle);
    if (!hit.node && !target.HasRect() && Input::inWorld)
        hit = {Input::inWorld(Camera::Main()->ScreenToWorld(middle)), true};
    for (auto& side : sides) side->hit = true;
    return at.right > at.left && hit.usable && Within(hit.node, target);
}

// --- Pointing

Vec2 HandTutorialScreen::ToOwn(Vec2 p) const {
    Flat m = SceneView::Placement(*node);
    float det = m.a * m.d - m.b * m.c;
    Vec2 q{p.x - m.x, p.y - m.y};
    return {(q.x * m.d - q.y * m.c) / det, (q.y * m.a - q.x * m.b) / det};
}

void HandTutorialScreen::LayHand(Node& target, const char* hint) {
    constexpr float margin = 8;
    handMessageText->text = Localization::Localize(hint);
    Box at = OnScreen(target);
    Vec2 a = ToOwn({at.left, at.bottom}), b = ToOwn({at.right, at.top});
    Place({std::min(a.x, b.x) - margin, std::min(a.y, b.y) - margin, std::max(a.x, b.x) + margin,
           std::max(a.y, b.y) + margin});
    shade->SetActive(true);
}

void HandTutorialScreen::LieOn(Node& widget, const char* words) {
    SceneView::OnScreen(widget);  // its panel may not be laid out yet
    LayHand(widget, words);
    for (auto& side : sides) side->node->SetActive(false);
    SkipGuide->SetActive(false);
    handObject->SetActive(true), textContainer->SetActive(true);
    if (!Hand->IsPlaying("HandTap")) Hand->Play("HandTap");
}

bool HandTutorialScreen::PointAt(Node& target, const char* hint, bool overScene) {
    if (!Reaches(target)) return false;
    LayHand(target, hint);
    for (auto& side : sides) side->node->SetActive(true), side->color = {0, 0, 0, overScene ? .15f : .5f};
    SkipGuide->SetActive(true);
    if (shown != Ref<Node>(&target)) isPressed = isTapped = false;
    shown = &target;
    const char* motion = target.name == "JoystickArea" ? "HandPush" : "HandTap";
    if (!Hand->IsPlaying(motion)) Hand->Play(motion);
    textContainer->SetActive(*hint && !isPressed);
    handObject->SetActive(!isPressed);  // a held stick is in sight
    return true;
}

void HandTutorialScreen::Place(Box around) {
    constexpr float far = 4000, widest = 460, skip = 56, edge = 8;
    hole = around;
    auto cover = [](Image& side, Box box) {
        side.node->SetAnchoredPosition({(box.left + box.right) / 2, (box.bottom + box.top) / 2});
        side.node->SetSize({box.right - box.left, box.top - box.bottom});
    };
    cover(*sides[0], {-far, -far, hole.left, far});
    cover(*sides[1], {hole.right, -far, far, far});
    cover(*sides[2], {hole.left, -far, hole.right, hole.bottom});
    cover(*sides[3], {hole.left, hole.top, hole.right, far});
    Vec2 middle{(hole.left + hole.right) / 2, (hole.bottom + hole.top) / 2}, half = node->Size() * .5f;
    handObject->SetAnchoredPosition(middle);
    // The hand comes from below; the words stand where there is room, and "Skip" behind them: no title is covered.
    float outwards = middle.y < 0 ? 1 : -1, needed = handMessageText->PreferredWidth() + 56;
    float wide = std::clamp(needed, 200.f, widest), high = needed > widest ? 100 : 60, all = high + skip;
    float y = outwards > 0 ? hole.top + all / 2 + edge : hole.bottom - all / 2 - 96;
    Vec2 at{std::clamp(middle.x, wide / 2 - half.x + edge, half.x - wide / 2 - edge),
            std::clamp(y, all / 2 - half.y + edge, half.y - all / 2 - edge)};
    textContainer->SetSize({wide, high});
    textContainer->SetAnchoredPosition({at.x, at.y - outwards * skip / 2});
    SkipGuide->SetAnchoredPosition({at.x, at.y + outwards * high / 2});
}

void HandTutorialScreen::Hide() {
    shade->SetActive(false);
    shown = {};
    isPressed = false;
}

bool HandTutorialScreen::IsTapped() { return std::exchange(isTapped, false); }

// By its place: what was tapped may be gone by now.
void HandTutorialScreen::OnFrame() {
    if (!shade->ActiveSelf()) return;
    for (int i = 0; i < Input::TouchCount(); i++) {
        const Touch& touch = Input::GetTouch(i);
        bool inside = hole.Has(ToOwn(touch.position));
        if (touch.phase == TouchEvent::Phase::Begin) isPressed = inside;
        if (touch.phase != TouchEvent::Phase::End) continue;
        isTapped |= isPressed && inside;
        isPressed = false;
    }
}

void HandTutorialScreen::OnSkipClick() {
    SoundManager::PlayButtonTapSFX();
    if (auto stage = Scenes::Active() == "Forest" ? GeneratorParent::forestGenerator : Ref<ForestGenerator>())
        stage->Hold(true);
    auto question = DynamicYesNoConfirmationScreen::Ask("");
    if (!question) return;
    question->isTutorial = true;
    question->InitializeMessage("Do you wish to end this tutorial?",
                                "If you quit, you will not receive the tutorial compensation.");
}
