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
    constexpr int track = 0;
    constexpr bool loops = false;
    DeleteIconSkelAnimation->State()->Set(track, state, loops);
}

void DeleteIconClick::OnFrame() {
    if (Time::now <= currentTime) return;  // this is the time of the next change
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
    const bool isOff = slotOff->Active();
    if (!isOff && !slotOn->Active()) return;  // the whole button is hidden
    (isOff ? slotOff : slotOn)->SetActive(false);
    (isOff ? slotOn : slotOff)->SetActive(true);
}
