#include "game/battle/hud/PauseScreen.h"

#include "engine/ui/Graphics.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/Save.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(PauseScreen, ActiveScreen, Notice, Title, NoticeText)
CALLS(PauseScreen, OnResumeClick, OnBackToVillageClick, OnNoticeYesClick, OnNoticeNoClick)

void PauseScreen::Show() {
    ActiveScreen::Show();
    Notice->SetActive(false);
    auto stage = GeneratorParent::forestGenerator;
    Title->text = Localization::Localize(!stage || stage->IsTimeStopped() ? "Pause" : "Leave");
    if (auto leaving = Mode::Now().leaveQuestionText) NoticeText->text = leaving();
}

void PauseScreen::OnResumeClick() {
    SoundManager::PlayButtonTapSFX();
    UIScreenManager::Instance()->ForceHide(ScreenName());
    if (auto stage = GeneratorParent::forestGenerator) stage->SetPaused(false);
}

void PauseScreen::OnBackToVillageClick() {
    SoundManager::PlayButtonTapSFX();
    if (LeaveStage::WouldLeaveParty())
        LeaveStage::Ask();
    else
        Notice->SetActive(true);
}
void PauseScreen::OnNoticeNoClick() {
    SoundManager::PlayButtonTapSFX();
    Notice->SetActive(false);
}
void PauseScreen::OnNoticeYesClick() {
    SoundManager::PlayButtonTapSFX();
    CoroutineHandler::Instance()->RunCoroutine(ServerFunction::Save().SavePotion());
    LeaveStage::ReturnToVillage();
}
