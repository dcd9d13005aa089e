#include "game/items/older/CompanionCarousel.h"

#include "engine/core/Time.h"
#include "engine/world/Shape.h"
#include "game/core/state/Stage.h"
#include "game/items/Thing.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/sources/RequirementNavScreen.h"
#include "game/ui/DynamicErrorScreen.h"

FIELDS(CompanionRelocator, Component, stageAvail)
CALLS(CompanionRelocator, OnGoButtonClick)
FIELDS(ColliderScroll, Component, lastElement)
FIELDS(CompanionCollectionScrollv2, Component, leftLerpObject, prevButton, nextButton, decelerationRate)
CALLS(CompanionCollectionScrollv2, NextScreen, PreviousScreen)

void CompanionRelocator::OnGoButtonClick() {
    if (!EquipmentDataHandlerVer2::Instance().weaponSlot.Worn() || GameInformation::InBattleArea) return;
    if (stageAvail > GameInformation::ChangeStageAvail)
        return void(DynamicErrorScreen::Say("Your level is insufficient for the stage required"));
    Source{Source::Stage, stageAvail + 1}.Go("");
}

static void PutBehind(Node& moved, Node& last, float distance) {
    moved.SetLocalPosition(last.LocalPosition() + Vec3{distance, 0, 0});
    moved.MakeLastSibling();
}

void ColliderScroll::OnTriggerEnter(Shape& other) {
    if (!lastElement || other.node == lastElement) return;
    PutBehind(*other.node, *lastElement, 418);
    lastElement = other.node;
}

void CompanionCollectionScrollv2::OnFirstFrame() {
    view = node->Get<ScrollView>();
    if (nextButton) nextButton->onClick.Add([this] { NextScreen(); });
    if (prevButton) prevButton->onClick.Add([this] { PreviousScreen(); });
}

void CompanionCollectionScrollv2::NextScreen() {
    Vec3 next = leftLerpObject->LocalPosition();
    target = {next.x, next.y};
    isScrollingToPage = true;
}
void CompanionCollectionScrollv2::PreviousScreen() {
    target = {-85, 0};
    isScrollingToPage = true;
}

void CompanionCollectionScrollv2::OnFrame() {
    if (!isScrollingToPage) return;
    constexpr float near = .7f;  // square of the distance at which the page has arrived
    Vec2 at = view->content->AnchoredPosition();
    at = at + (target - at) * std::min(1.f, decelerationRate * Time::delta);
    view->content->SetAnchoredPosition(at);
    Vec2 left = target - at;
    if (left.x * left.x + left.y * left.y < near) FinishPageScroll();
}

void CompanionCollectionScrollv2::FinishPageScroll() {
    isScrollingToPage = false;
    Pointer still;
    view->OnDown(still);  // stops the list's own movement, as a finger on it would
    view->content->SetAnchoredPosition(target);
    auto& pages = view->content->Children();
    if (pages.Count() > 1) PutBehind(*pages[0], *pages[pages.Count() - 1], 366.9f);
}
