// The player's bars and skills during a stage, and the back key.
#include "engine/core/Time.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/hud/ForestHUDScreen.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/rules/StageTime.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/formulas/GameFormulas.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Bundles.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/hub/people/MoveMentScreen.h"
#include "game/ui/BackKey.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

// --- Health and mana

void ForestGenerator::HpSliderChange() {
    if (auto hud = UIScreenManager::Instance()->Open<ForestHUDScreen>("ForestHUDPanel")) hud->ShowHp();
}
void ForestGenerator::MpSliderChange() {
    if (auto hud = UIScreenManager::Instance()->Open<ForestHUDScreen>("ForestHUDPanel")) hud->ShowMp();
}

// Counts a timer down. When it is over, starts it again with `again` seconds and returns true.
static bool TickTimer(float& left, float again) {
    left -= Time::delta;
    if (left > 0) return false;
    left = again;
    return true;
}
// Returns how many points a companion's buff gives: values up to 1 are a share of `whole`, larger ones are points.
static double PointsOfBuff(float value, double whole) { return value <= 1 ? value * whole : value; }

// The character gains health and mana by himself, and more by his companions' buffs.
constexpr float secondsBetweenOwnGains = 3, secondsBetweenLentGains = 1;

static void RegenerateHealth(ForestGenerator& stage) {
    const double before = CurHp;
    if (TickTimer(stage.hpAddTimer, secondsBetweenOwnGains) && Mode::Now().characterRegenerates) CurHp += HpRegen;
    if (PetAdditionalHpRegenToPlayer > 0 && TickTimer(stage.hpBuffAddTimer, secondsBetweenLentGains))
        CurHp += PointsOfBuff(PetAdditionalHpRegenToPlayer, MaxHp);
    CurHp = std::min(CurHp, MaxHp);
    if (auto player = PlayerController::playerController()) player->playerHp = CurHp;
    if (CurHp != before) stage.HpSliderChange();
}

static void RegenerateMana(ForestGenerator& stage) {
    const float before = CurMp;
    if (TickTimer(stage.mpAddTimer, secondsBetweenOwnGains) && Mode::Now().characterRegenerates) CurMp += MpRegen;
    if (PetAdditionalMpRegenToPlayer > 0 && TickTimer(stage.mpBuffAddTimer, secondsBetweenLentGains))
        CurMp += float(PointsOfBuff(PetAdditionalMpRegenToPlayer, MaxMp));
    CurMp = std::min(CurMp, MaxMp);
    if (CurMp != before) stage.MpSliderChange();
}

void ForestGenerator::UpdateHPMP() {
    const bool isDead = CurHp < 1, isWon = monsterNeedTokill <= 0;
    if (isDead || isWon) return;
    if (CurHp < MaxHp) RegenerateHealth(*this);
    if (CurMp < MaxMp) RegenerateMana(*this);
}

// --- Skills

void ForestGenerator::InitSkillSlot() {
    auto buttons = panelController ? panelController->Get<ControllerScreen>() : Ref<ControllerScreen>();
    if (buttons) buttons->ShowSkills();
}

// After a companion's cut scene the camera slowly shows more again.
static void WidenViewAfterCutScene(const Ref<Node>& cutScenes) {
    constexpr float farthest = 6, step = .003f;
    const bool isOver =
        cutScenes && cutScenes->ChildCount() > 0 && !cutScenes->Child(0)->Child(0)->IsActiveIgnoringParents();
    auto camera = Camera::Main();
    if (camera && isOver && camera->size < farthest) camera->size += step;
}

void ForestGenerator::UpdatePetUseSkill() {
    WidenViewAfterCutScene(petCutSceneCanvas);
    constexpr float pause = 4;  // seconds until the next companion may use its skill
    const bool mustOthersWait = petUseSkill;
    if (!mustOthersWait) {
        petUseSkillTimer = pause;
        return;
    }
    petUseSkillTimer -= Time::delta;
    if (petUseSkillTimer <= 0) petUseSkill = false;
}

// --- Pause and back key

void ForestGenerator::ShowBattleHud(bool on) {
    if (panelController) panelController->Child(0)->SetActive(on);
    if (Controllerjoystick) Controllerjoystick->SetActive(on && !isAutoPlay());
}

void ForestGenerator::SetPaused(bool on) {
    isPause = on;
    if (IsTimeStopped()) TopNotificationManager::Hide();  // messages would not disappear while time stands still
    StageTime::Slow(StageTime::Pause, IsTimeStopped() ? 0.f : 1.f);
    if (!IsFightOver()) ShowBattleHud(!on);
    if (StageNameLabel) StageNameLabel->node->SetActive(!on);  // it would look out from behind the question
    for (auto& button : {autoPlayButtonOn, autoPlayButtonOff})
        if (auto control = button ? button->Get<Button>() : Ref<Button>()) control->interactable = !on;
}

void ForestGenerator::InputExitForest() {
    using Question = DynamicYesNoConfirmationScreen;
    if (!Input::BackPressed()) return;
    if (Question::Decline()) return SetPaused(false);
    if (auto pause = UIScreenManager::Instance()->GetActiveScreen("PausePanel")) return pause->OnBack();
    if (isPause) return;
    const bool hasClosedSomething =
        BackKey::CloseTopmostWindow() || MoveMentScreen::FoldIfOpen() || ControllerScreen::ClosePotionLists();
    if (hasClosedSomething) return;
    SetPaused(true);
    Question::AskToLeave();
}

static const bool resumeStageRegistered = [] {
    DynamicYesNoConfirmationScreen::resumePausedStage = [] {
        if (auto stage = GeneratorParent::forestGenerator) stage->SetPaused(false);
    };
    return true;
}();
