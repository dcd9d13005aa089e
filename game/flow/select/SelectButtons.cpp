#include "game/flow/select/SelectButtons.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/flow/select/CharacterLook.h"

FIELDS(DeleteIconClick, Component, DeleteIconSkelAnimation, timeToIdle, timeToOpen)
CALLS(DeleteIconClick, OnDeleteButtonClick)
FIELDS(Character_StatusButton, Component, slotOff, slotOn)
CALLS(Character_StatusButton, StatusAction)

void DeleteIconClick::ResetTime() { currentTime = Time::now + timeToIdle; }

void DeleteIconClick::Play(const char* state) {
    plantState = state;
    DeleteIconSkelAnimation->State()->Set(0, state, false);
}

void DeleteIconClick::OnFrame() {
    if (Time::now <= currentTime) return;
    bool opens = plantState == PLANT_STATE_CLOSE;
    Play(opens ? PLANT_STATE_OPEN : PLANT_STATE_CLOSE);
    currentTime = Time::now + (opens ? timeToIdle : timeToOpen);
}

void DeleteIconClick::OnDeleteButtonClick() {
    if (CharacterLook::Of(GameInformation::CharacterPlayer).name.empty()) return;
    SoundManager::PlaySFX("ButtonTap");
    if (plantState == PLANT_STATE_CLOSE)
        TriggerOpenAnim();
    else
        TriggerCloseAnim();
    ResetTime();
}

void Character_StatusButton::StatusAction() {
    Ref<Node> shown = slotOff->Active() ? slotOff : slotOn;
    if (!shown->Active()) return;
    shown->SetActive(false);
    (shown == slotOff ? slotOn : slotOff)->SetActive(true);
}
