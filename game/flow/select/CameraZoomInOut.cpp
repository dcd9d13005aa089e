#include "game/flow/select/CameraZoomInOut.h"

#include "engine/ui/Input.h"

FIELDS(CameraZoomInOut, Component, CustomizingPanel, arrowLeft, arrowRight)

void CameraZoomInOut::OnFrame() {
    if (!CustomizingPanel->Active()) {
        if (isZoomedIn) SetZoomedIn(false);
        return;
    }
    if (Input::TouchCount() != 2) return;
    const Touch &first = Input::GetTouch(0), &second = Input::GetTouch(1);
    if (first.phase == TouchEvent::Phase::Move || second.phase == TouchEvent::Phase::Move) {
        touchesPrevPosDifference = (first.position - first.delta - second.position + second.delta).Length();
        touchesCurPosDifference = (first.position - second.position).Length();
    }
    bool ends = first.phase == TouchEvent::Phase::End || second.phase == TouchEvent::Phase::End;
    if (ends && touchesPrevPosDifference != touchesCurPosDifference)
        SetZoomedIn(touchesPrevPosDifference < touchesCurPosDifference);
}

void CameraZoomInOut::SetZoomedIn(bool near) {
    constexpr float times = 2.2f, lower = 420;  // the figures move down, so that the head stays in the middle
    if (isZoomedIn == near) return;
    isZoomedIn = near;
    if (near) place = node->LocalPosition();
    node->SetLocalScale(near ? Vec3{times, times, 1} : Vec3{1, 1, 1});
    node->SetLocalPosition(near ? place - Vec3{0, lower, 0} : place);
    arrowLeft->SetActive(!near);
    arrowRight->SetActive(!near);
}
