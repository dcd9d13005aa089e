#include "game/flow/guide/HandTutorialScreen.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "engine/world/Shape.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/flow/guide/Guide.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/UIScreenManager.h"

FIELDS(HandTutorialScreen, Component, shade, sides, handObject, textContainer, handMessageText, SkipGuide, Hand)
CALLS(HandTutorialScreen, OnSkipClick)

static bool Within(Ref<Node> inner, const Node& outer) {
    while (inner && inner.Get() != &outer) inner = inner->Parent();
    return bool(inner);
}

// --- Where the target is on the screen

static Box ScreenBox(Node& node, Box own) {
    Flat place = SceneView::NodeToScreenTransform(node);
    Vec2 a = place * Vec2{own.left, own.bottom}, b = place * Vec2{own.right, own.top};
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}
// A character in the scene is as large as the shape that takes its touches.
static Box ScreenBox(Node& target) {
    if (target.IsWidget()) return ScreenBox(target, target.LocalBox());
    auto shape = target.Get<Shape>();
    auto camera = Camera::Main();
    if (!shape || !camera) return {};
    auto& now = shape->Now();  // a box around `a`, or a thick line from `a` to `b`
    const Vec3 half = now.box ? now.half : Vec3{now.round, now.round, 0};
    const Vec3 end = now.box ? now.a : now.b;
    const Vec2 a = camera->WorldToScreen(now.a - half), b = camera->WorldToScreen(end + half);
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

bool HandTutorialScreen::IsTouchable(Node& target) {
    if (!target.Active()) return false;
    for (auto& side : sides) side->hit = false;  // the touch goes through the dark images around the last target
    SceneView::MiddleOnScreen(target);           // also lays out its panel, which may be new
    Box at = ScreenBox(target);
    Vec2 middle{(at.left + at.right) / 2, (at.bottom + at.top) / 2};
    SceneView::Hit hit = SceneView::At(middle);
    if (!hit.node && !target.IsWidget() && Input::inWorld)
        hit = {Input::inWorld(Camera::Main()->ScreenToWorld(middle)), true};
    for (auto& side : sides) side->hit = true;
    return at.right > at.left && hit.usable && Within(hit.node, target);
}

// --- Pointing

Vec2 HandTutorialScreen::ScreenToLocal(Vec2 screen) const {
    const Flat m = SceneView::NodeToScreenTransform(*node);
    // Multiplies by the inverse of `m`.
    const float determinant = m.a * m.d - m.b * m.c;
    const Vec2 p{screen.x - m.x, screen.y - m.y};
    return {(p.x * m.d - p.y * m.c) / determinant, (p.y * m.a - p.x * m.b) / determinant};
}

Box HandTutorialScreen::ScreenToLocal(Box screen) const {
    Vec2 a = ScreenToLocal(Vec2{screen.left, screen.bottom}), b = ScreenToLocal(Vec2{screen.right, screen.top});
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

static bool IsWayBack(Node& target) {
    auto button = target.Get<Button>();
    return button && button->isWayBack;
}
// Some panels are closed by their whole title bar. There, the hand points at the arrow at its end.
static Node& PartToPointAt(Node& target) {
    Ref<Node> arrow = IsWayBack(target) ? target.Find("Sign") : Ref<Node>();
    return arrow ? *arrow : target;
}

void HandTutorialScreen::PlaceHand(Node& target, const char* hint) {
    constexpr float margin = 8;
    handMessageText->text = Localization::Localize(hint);
    Box at = ScreenToLocal(ScreenBox(target));
    Box part = ScreenToLocal(ScreenBox(PartToPointAt(target)));
    handObject->SetAnchoredPosition({(part.left + part.right) / 2, (part.bottom + part.top) / 2});
    Uncover({at.left - margin, at.bottom - margin, at.right + margin, at.top + margin});
    shade->SetActive(true);
}

void HandTutorialScreen::ShowNote(Node& widget, const char* words) {
    SceneView::MiddleOnScreen(widget);  // also lays out its panel, which may be new
    sceneShade = {};                    // the words may lie on the scene, which is dark while the guide speaks
    PlaceHand(widget, words);
    for (auto& side : sides) side->node->SetActive(false);  // nothing around the widget is dark
    SkipGuide->SetActive(false);
    handObject->SetActive(true);
    textContainer->SetActive(true);
    if (!Hand->IsPlaying("HandTap")) Hand->Play("HandTap");
}

bool HandTutorialScreen::PointAt(Node& target, const char* hint, bool isInScene) {
    if (!IsTouchable(target)) return false;
    if (shown != Ref<Node>(&target)) {
        isPressed = isTapped = false;
        lastChangeTime = Time::RealSecondsSinceStart();
    }
    shown = &target;
    showsWayBack = IsWayBack(target);
    sceneShade = isInScene ? shade : Ref<Node>();
    PlaceHand(target, hint);
    for (auto& side : sides) {
        side->node->SetActive(true);
        side->color = {0, 0, 0, isInScene ? 0 : .5f};
    }
    ShowHand(*hint);
    return true;
}

void HandTutorialScreen::ShowHand(bool hasHint) {
    constexpr double skipDelay = 1.2;  // otherwise a second tap on the guide's speech would hit "Skip"
    SkipGuide->SetActive(Time::RealSecondsSinceStart() > lastChangeTime + skipDelay);
    const char* motion = PointsAt("JoystickArea") ? "HandPush" : "HandTap";
    if (!Hand->IsPlaying(motion)) Hand->Play(motion);
    textContainer->SetActive(hasHint && !isPressed);
    handObject->SetActive(!isPressed);  // so that a held stick can be seen
}

static int CountCoveredTexts(const Box& box, const List<Box>& letters) {
    return int(std::ranges::count_if(letters, [&](auto& letterBox) { return box.Overlaps(letterBox); }));
}
static float CoveredArea(const Box& box, const List<Box>& things) {
    float area = 0;
    for (auto& thing : things)
        if (box.Overlaps(thing))
            area += (std::min(box.right, thing.right) - std::max(box.left, thing.left)) *
                    (std::min(box.top, thing.top) - std::max(box.bottom, thing.bottom));
    return area;
}

void HandTutorialScreen::Uncover(Box target) {
    constexpr float far = 4000;
    targetBox = target;
    auto cover = [](Image& side, Box box) {
        side.node->SetAnchoredPosition({(box.left + box.right) / 2, (box.bottom + box.top) / 2});
        side.node->SetSize({box.right - box.left, box.top - box.bottom});
    };
    cover(*sides[0], {-far, -far, targetBox.left, far});
    cover(*sides[1], {targetBox.right, -far, far, far});
    cover(*sides[2], {targetBox.left, -far, targetBox.right, targetBox.bottom});
    cover(*sides[3], {targetBox.left, targetBox.top, targetBox.right, far});
    PlaceHintIfOutdated();
}

void HandTutorialScreen::PlaceHintIfOutdated() {
    const List<Box> letters = TextAreas();
    const std::tuple placement(targetBox, handMessageText->text, letters.Count());
    const bool isNew = lastPlacement != placement;
    lastPlacement = placement;
    // A panel that has just opened may still get more texts, which the hint would cover.
    const bool coversTexts = CountCoveredTexts(hintBox, letters) > 0;
    if (isNew || coversTexts) PlaceHint(letters);
}

// --- Where the hint stands

// The tappable panels, without those behind a panel with a painted background.
static List<Ref<ActiveScreen>> VisibleScreens() {
    List<Ref<ActiveScreen>> screens = UIScreenManager::Instance()->TappableScreens();
    auto painted = std::ranges::find_if(screens, [](auto& screen) { return bool(screen->node->FindInTree("Hills")); });
    if (painted != screens.end()) screens.erase(painted + 1, screens.end());
    return screens;
}

// The part of a text's own box that its letters fill, with the ribbon behind a title.
static Box LettersBox(Text& text) {
    constexpr float ribbonOverlap = 4;
    Vec2 size = text.Layout().size;
    if (text.plate) size.x += 2 * (text.plate->border.left - ribbonOverlap);
    // The nine alignments are numbered in rows from the upper left.
    const auto row = float(int(text.align) / 3), column = float(int(text.align) % 3);
    const Box box = text.node->LocalBox();
    const float x = box.left + (box.Width() - size.x) * column / 2;
    const float y = box.bottom + (box.Height() - size.y) * (2 - row) / 2;
    return {x, y, x + size.x, y + size.y};
}

List<Box> HandTutorialScreen::TextAreas() const {
    List<Box> areas;
    for (auto* strip : {"PowerChangeUI(Clone)/uiObject", "playerCurrencyContainer"})
        if (auto shown = Node::FindActive(strip)) areas.Add(ScreenToLocal(ScreenBox(*shown)));
    // The hint must not cover the player's character, so that he sees it move.
    if (auto own = Guide::IsVillageInFront() ? Node::FindTagged("Player") : Ref<Node>())
        if (auto figure = own->FindInTree("TapArea")) areas.Add(ScreenToLocal(ScreenBox(*figure)));
    for (auto& screen : VisibleScreens()) {
        const bool isHidden = screen->ScreenName() == "LobbyHUDPanel" && Guide::WantsFreeView();
        if (!isHidden) AddTextAreas(*screen->node, areas);
    }
    return areas;
}

void HandTutorialScreen::AddTextAreas(Node& panel, List<Box>& areas) const {
    constexpr float tallestButton = 120;
    if (Guide::IsVillageInFront())  // there the hint stands on the grass, not on the menu's buttons
        for (auto& button : panel.GetAllInChildren<Control>())
            if (button->node->Active() && button->node->Size().y < tallestButton)
                areas.Add(ScreenToLocal(ScreenBox(*button->node)));
    for (auto& text : panel.GetAllInChildren<Text>())
        if (text->node->Active() && !text->text.empty())
            areas.Add(ScreenToLocal(ScreenBox(*text->node, LettersBox(*text))));
}

// A figure's edges without its shadow, in its node's units.
static Box FigureBox(SkeletonAnimation& figure) {
    const Box pixels = figure.State()->PictureEdges("shadow");
    const float unitsPerPixel = figure.node->IsWidget() ? 1 : .01f * figure.drawnSize;
    const float across = figure.flipX ? -unitsPerPixel : unitsPerPixel;
    return {pixels.left * across, pixels.bottom * unitsPerPixel, pixels.right * across, pixels.top * unitsPerPixel};
}

// Where buttons, pictures and figures are: on the tappable panels or, if the hand points into the scene, in all of it.
List<Box> HandTutorialScreen::ThingAreas() const {
    constexpr Box aboveGrass{-640, -150, 640, 360};
    if (Guide::WantsFreeView()) return {aboveGrass};  // while the player learns to walk, the hint lies on the grass
    List<Box> areas;
    if (sceneShade)
        for (auto& root : Scenes::Roots()) AddThingAreas(*root, areas);
    else
        for (auto& screen : VisibleScreens()) AddThingAreas(*screen->node, areas);
    return areas;
}

static bool IsEmptyPicture(const Image& picture) {
    auto cell = picture.node->Get<ItemSlot>();
    return picture.color.a == 0 || (cell && cell->itemImage && cell->itemImage->color.a == 0);
}
void HandTutorialScreen::AddThingAreas(Node& root, List<Box>& areas) const {
    constexpr float highest = 200;  // what is higher is not one thing but holds several
    for (auto& picture : root.GetAllInChildren<Image>()) {
        const bool isOwn = Within(picture->node, *node);
        if (picture->node->Size().y < highest && !IsEmptyPicture(*picture) && !isOwn)
            areas.Add(ScreenToLocal(ScreenBox(*picture->node)));
    }
    for (auto& figure : root.GetAllInChildren<SkeletonAnimation>())
        if (figure->State()) areas.Add(ScreenToLocal(ScreenBox(*figure->node, FigureBox(*figure))));
}

// Places the hint, with "Skip" beside it.
void HandTutorialScreen::PlaceHint(const List<Box>& textAreas) {
    constexpr float narrowest = 200, widest = 520, margins = 48, oneLine = 64, twoLines = 100;
    constexpr float skipWidth = 212;
    const float neededWidth = handMessageText->PreferredWidth() + margins;
    const float width = handMessageText->text.empty() ? 0 : std::clamp(neededWidth, narrowest, widest);
    const float height = neededWidth > widest ? twoLines : oneLine;
    const Vec2 halfHintSize{(width + skipWidth) / 2, height / 2};
    const Vec2 middle = FindHintPlace(halfHintSize, textAreas);
    textContainer->SetSize({width, height});
    textContainer->SetAnchoredPosition({middle.x - skipWidth / 2, middle.y});
    SkipGuide->SetAnchoredPosition({middle.x + halfHintSize.x - SkipGuide->Size().x / 2, middle.y});
}

// Adds up how far the hint's nearest edge and its middle `at` are from the hand.
static float DistanceFromHand(Vec2 hand, Vec2 at, const Box& box) {
    const Vec2 nearest{std::clamp(hand.x, box.left, box.right), std::clamp(hand.y, box.bottom, box.top)};
    return (nearest - hand).Length() + (at - hand).Length();
}

static Box BoxAround(Vec2 middle, Vec2 halfSize) {
    return {middle.x - halfSize.x, middle.y - halfSize.y, middle.x + halfSize.x, middle.y + halfSize.y};
}

// Tries places all over the screen, and takes the one near the hand that covers as few texts, pictures and figures as
// possible. It covers neither the target nor the hand below it. The hint's size includes "Skip". Sets `hintBox`, and
// returns its middle.
Vec2 HandTutorialScreen::FindHintPlace(Vec2 halfHintSize, const List<Box>& textAreas) {
    constexpr float edge = 4, step = 1 / 32.f;
    const Vec2 hand = handObject->AnchoredPosition();
    const Box handBox{hand.x - 24, hand.y - 90, hand.x + 80, hand.y + 20};  // as large as its picture
    // How far from the screen's middle the hint can stand.
    const Vec2 reach = node->Size() * .5f - halfHintSize - Vec2{edge, edge};
    const List<Box> things = ThingAreas();
    Vec2 best;
    float lowestCost = INFINITY;
    for (float x = -1; x <= 1; x += step)
        for (float y = -1; y <= 1; y += step) {
            const Vec2 at{x * reach.x, y * reach.y};
            const Box box = BoxAround(at, halfHintSize);
            const float distance = DistanceFromHand(hand, at, box);
            const bool hidesTargetOrHand = box.Overlaps(targetBox) || box.Overlaps(handBox);
            if (hidesTargetOrHand || distance > lowestCost) continue;
            const float cost = distance + CostOfCovering(box, textAreas, things);
            if (cost < lowestCost) {
                lowestCost = cost;
                best = at;
                hintBox = box;
            }
        }
    return best;
}

float HandTutorialScreen::CostOfCovering(const Box& box, const List<Box>& texts, const List<Box>& things) {
    constexpr float costOfText = 10'000, costOfArea = .4f;  // measured against units of distance
    // On a panel, all but the target is dark. There, the hint covers something rather than stand far from the hand.
    const float weight = sceneShade ? 1 : .05f;
    return weight * (float(CountCoveredTexts(box, texts)) * costOfText + CoveredArea(box, things) * costOfArea);
}

void HandTutorialScreen::BlockAllTouches() {  // with the first dark image, which is made clear and covers the screen
    sides[0]->color = Clear;
    sides[0]->node->SetAnchoredPosition({});
    sides[0]->node->SetSize(node->Size() * 4);
    sides[0]->node->SetActive(true);
    shade->SetActive(true);
}

void HandTutorialScreen::Hide() {  // `isPressed` stays: a quick tap closes a panel one frame before the touch ends
    shade->SetActive(false);
    shown = {};
}

bool HandTutorialScreen::ConsumeTap() { return std::exchange(isTapped, false); }

// Taps are recognised by their place, because the tapped widget may be gone by now.
void HandTutorialScreen::OnFrame() {
    if (!shade->IsActiveIgnoringParents() && !isPressed) return;
    if (Input::BackPressed() && showsWayBack) isTapped = true;  // the key presses that button, too
    for (int i = 0; i < Input::TouchCount(); i++) {
        const Touch& touch = Input::GetTouch(i);
        bool inside = targetBox.Has(ScreenToLocal(touch.position));
        bool begins = touch.phase == TouchEvent::Phase::Begin;
        if (begins) isPressed = inside;
        if (begins && !SkipGuide->IsActiveIgnoringParents())
            lastChangeTime = Time::RealSecondsSinceStart();  // each tap delays "Skip" again
        if (touch.phase != TouchEvent::Phase::End) continue;
        if (isPressed && inside) isTapped = true;
        isPressed = false;
    }
}

void HandTutorialScreen::OnSkipClick() {
    SoundManager::PlayButtonTapSFX();
    if (auto stage = Scenes::Active() == "Forest" ? GeneratorParent::forestGenerator : Ref<ForestGenerator>())
        stage->SetPaused(true);
    Guide::OfferToSkip();
}
