#include "game/battle/hud/ControllerScreen.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "engine/world/ClipPlayer.h"
#include "engine/world/Mover.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/figure/SkeletonNames.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"

using namespace GameInformation;
using Behaviour = PlayerControlEvent::PlayerBehaviourEvent;

FIELDS(ControllerScreen, Component, skillAnim, skillCooldown, skillCooldownText, SkillCoolReset, dimSkillCanvas,
       m_pAutoRepeat, HPpotionList, MPpotionList, HPpotionContent, MPpotionContent, HPpotionBtn, MPpotionBtn,
       skillSlideAnim, potionImage1, potionCooldown1, potionImage2, potionCooldown2, potion1Value, potion2Value,
       autoRepeat)
CALLS(ControllerScreen, OnAttackClick, OnSkillSlot1Click, OnSkillSlot2Click, OnSkillSlot3Click, OnSkillSlot4Click,
      OnPotionSlot1Click, OnPotionSlot2Click, ShowHPPotion, ShowMPPotion, ResetHPPotion, ResetMPPotion)

void ControllerScreen::SetDrawingOrder(bool playerHasFallen) {
    constexpr int usual = 1, withTwoAxes = 3, inParty = 6;
    int order = Mode::Now().walksOnTwoAxes ? withTwoAxes : usual;
    if (!PartyID.empty() && !playerHasFallen) order = inParty;
    if (auto canvas = node->Get<Canvas>()) canvas->order = order;
}

void ControllerScreen::OnFirstFrame() {
    if (m_pAutoRepeat) m_pAutoRepeat->SetActive(Mode::Now().repeats);
    const bool canRepeat = PlayerStamina >= 2 * PlayerRequiredStamina;
    if (autoRepeat && !canRepeat) autoRepeat->interactable = false;
    prevCamera = Mode::Now().eye;
    SetDrawingOrder(false);
    for (auto& [key, button] : {std::pair("Space", "Attack"), {"5", "Potion1"}, {"6", "Potion2"}})
        if (Ref<Node> found = node->FindInTree(button)) Input::BindKey(key, found);
    for (int i = 0; i < 4; i++)
        if (auto& button = skillAnim.at(std::size_t(i))) Input::BindKey(std::to_string(i + 1), button->node);
    for (const char* button : {"Potion1", "Potion2"})
        if (Ref<Node> found = node->FindInTree(button)) found->SetActive(Mode::Now().potions);
    InitSkills();
    ShowPotions();
}

void ControllerScreen::OnFrame() {
    auto stage = GeneratorParent::forestGenerator;
    if (stage && stage->IsTimeStopped()) return;
    CoolDownSkills();
    CoolDownButtons();
    auto player = PlayerController::playerController();
    if (player && isReadySpecialCombo) {  // this blow carries him forward through the air
        constexpr float inEachFrame = .15f;
        MoveForward(*player, inEachFrame);
        if (player->IsGrounded()) isReadySpecialCombo = false;
    }
    if (cameraMove) MoveCameraBack();
}

// Some moves carry the player forward, as far as the next wall.
void ControllerScreen::MoveForward(PlayerController& player, float step) {
    Mover& body = *player.controller;
    bool ground = body.grounded;  // this move neither lands the character nor lifts him off the ground
    body.Move({player.player->flipX ? step : -step, 0, 0});
    body.grounded = ground;
}

void ControllerScreen::MoveCameraBack() {
    constexpr float speed = 150;
    auto camera = Camera::Main();
    if (!camera) return;
    Vec3 at = MoveTowards(camera->node->LocalPosition(), prevCamera, speed * Time::delta);
    camera->node->SetLocalPosition(at);
    cameraMove = at != prevCamera;
}

// --- The attack button

void ControllerScreen::OnAttackClick() {
    auto player = PlayerController::playerController();
    auto stage = GeneratorParent::forestGenerator;
    if (!player || !stage || !CanAct(*stage)) return;
    const bool isHeldBySkill = isUseSkill && !isCanNormalAttackDuringSkill;
    if (isHeldBySkill) return;
    if (!player->IsGrounded()) return AttackInAir(*player);
    if (IsNextBlowOrdered() || isAutoPlay()) return;
    isUseCombo = true;
    AirAttackPlaying = false;
    if (isUseSkill) EndSkill();
    if (!isCanAttack) return;  // the next blow starts when the one that is going on ends
    player->BeginAttack();
    player->isPressJump = false;
    player->AttackPressGround();
}

void ControllerScreen::AttackInAir(PlayerController& player) {
    if (isCanAttackSpecialCombo) return StartSpecialCombo(player);
    const bool isAttacking = isAerialAttack || isUseSpecialCombo || AirAttackPlaying;
    if (isAttacking) return;
    player.BeginAttack();
    player.AttackPressAir();
}

// Returns false while the character is frozen, hit, lying or dead, and while something covers the fight.
bool ControllerScreen::CanAct(const ForestGenerator& stage) const {
    const bool hasBegun = stage.entranceComplete && !stage.IsWaitingToStart();
    const bool isCovered = stage.petCutSceneCanvas && stage.petCutSceneCanvas->ChildCount() > 0;
    if (!hasBegun || isCovered) return false;
    auto body = PlayerControlEvent::playerControlEvent();
    if (!body || body->isFreeze || body->controller->isDown || isDying) return false;
    return PlayerControlEvent::playerBehaviourEvent != Behaviour::Hit;
}

// Called at the end of a skill, or when an attack, another skill or a fall interrupts it.
void ControllerScreen::EndSkill() {
    skillTimerTask.Stop();
    isUseSkill = isSkillCanAttack = isCanNormalAttackDuringSkill = isChargeUse = isShockwaveUse = false;
    skillNameUsed.clear();
    if (auto stage = GeneratorParent::forestGenerator) {
        stage->isDoSkillorNot = false;
        stage->monsDiedUsedSkill = 0;
        stage->currentSkill.clear();
    }
}

void ControllerScreen::ResetActions() {
    if (isUseSkill) EndSkill();
    isUseCombo = isAerialAttack = isReadySpecialCombo = false;
    isCanAttack = isReadyToLand = true;
}

// --- The special combo: an attack in the air, right after the stick was pushed upwards

Task ControllerScreen::SpecialCombo(float windowSeconds) {
    co_await Seconds(windowSeconds);
    isCanAttackSpecialCombo = false;
}

void ControllerScreen::StartSpecialCombo(PlayerController& player) {
    constexpr const char* motion = "[Attack] Basic Combo 5";
    if (isUseSpecialCombo || isAutoPlay()) return;
    if (isUseSkill) EndSkill();
    isReadyToLand = false;
    isUseSpecialCombo = true;
    MemoryPool_Sound::Instance()->NewItem(std::to_string(CharacterPlayer) + "_Attack3");
    StartTask(SpecialComboDelay());
    player.BeginAttack();
    constexpr bool repeats = false;
    constexpr float speed = 1, divisor = 1, addTime = 0;  // it is free again when the whole motion is over
    player.SkeletonChange(motion, repeats, speed);
    Here::SendCall(player, "PlayerAnim",
                   {repeats, motion, speed, SkeletonNames::GetSkeletonString(SkeletonNames::Attack), CharacterPlayer,
                    player.parentPhotonView->id});
    if (auto body = PlayerControlEvent::playerControlEvent())
        body->StartTask(body->CompleteHitAnim(motion, divisor, addTime));
}

Task ControllerScreen::SpecialComboDelay() {
    PlayerAction holds;  // until this task ends
    co_await Seconds(.1333);
    isReadySpecialCombo = true;
    co_await Seconds(.2666);
    constexpr float fallsAtOnce = 1000;
    if (auto player = PlayerController::playerController()) player->gravity = fallsAtOnce;
    isReadySpecialCombo = false;
    isReadyToLand = true;
}
