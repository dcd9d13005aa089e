#include "game/ui/ActiveScreen.h"

#include "engine/world/ClipPlayer.h"
#include "game/assets/MemoryManager.h"
#include "game/core/sound/SoundManager.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ActiveScreen, Component, isModal, isRootScreen, isSiblingsInteractable, onlyShows, showsPurse, enterClip,
       exitClip)
CALLS(ActiveScreen, Show, Hide, OnBack, OnAllBack, OnBackAll, OnBackButtonRun, CloseRun, PlayButtonSFX)

void ActiveScreen::Show() {
    UIScreenManager::Instance()->ShowHidden(ScreenName());
    if (!enterClip.empty()) PlayEnterAnim();
}
void ActiveScreen::Hide() { UIScreenManager::Instance()->Hide(ScreenName()); }

void ActiveScreen::OnBack() {
    if (isExiting || !Ref(this)) return;  // it was closed before, and another panel of its name may be open by now
    if (IgnoresBackKey()) return;
    if (exitClip.empty()) return UIScreenManager::Instance()->BackHidden(ScreenName());
    isExiting = true;
    StartTask(PlayExitAnim());
}
void ActiveScreen::OnAllBack() {
    if (isExiting) return;
    if (exitClip.empty()) return UIScreenManager::Instance()->AllBackHidden();
    isExiting = true;
    StartTask(PlayExitAnim());
}
void ActiveScreen::OnBackAll() {
    if (!isExiting) UIScreenManager::Instance()->AllBackHidden();
}
void ActiveScreen::OnBackButtonRun() {
    if (BUTTON_TAP_SFX) SoundManager::PlaySFX("ButtonTap");
}
void ActiveScreen::OnDestroyed() {
    if (UIScreenManager::isInstance()) UIScreenManager::Instance()->Remove(*this);
    if (auto memory = MemoryManager::Instance(); memory && !Scenes::IsDestroyingScene()) memory->UnloadUnusedAssets();
}

void ActiveScreen::Run(std::string_view strFuncName) {
    constexpr int argumentCount = 0;
    if (info->FindOperation(strFuncName, argumentCount)) Call(strFuncName);
}
void ActiveScreen::PlayButtonSFX() { SoundManager::PlaySFX("ButtonTap"); }

// Returns the panel's clip player. Its clips also play while a fight below the panel is paused.
static Ref<ClipPlayer> ClipPlayerOf(Node& panel) {
    auto player = panel.GetOrAdd<ClipPlayer>();
    player->unscaled = true;
    return player;
}

void ActiveScreen::PlayEnterAnim() {
    auto player = ClipPlayerOf(*node);
    if (!player->HasClip("ClipEnter")) player->AddClip("ClipEnter", Clips::Find(enterClip));
    player->Play("ClipEnter");
}

Task ActiveScreen::PlayExitAnim() {
    auto player = ClipPlayerOf(*node);
    if (!player->HasClip("ClipExit")) player->AddClip("ClipExit", Clips::Find(exitClip));
    player->Play("ClipExit");
    UIScreenManager::Instance()->ExecuteHideCallback();  // the panel below shows while this one leaves
    while (player->IsPlaying()) co_await NextFrame();
    UIScreenManager::Instance()->Hide(ScreenName());
}
