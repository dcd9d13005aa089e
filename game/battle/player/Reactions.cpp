// What a hit does to the character: it flinches, is knocked down, stunned or frozen, dies, and gets up again.
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/effects/HitEffectsTimer.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Account.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

constexpr const char *dying = "[Battle] Dying", *reviving = "[Battle] Revive",
                     *gettingUpMotion = "[Battle] Hit 3 Recover";

constexpr float freezeSeconds = 4;

static void PlayVoice(const char* what) {
    MemoryPool_Sound::Instance()->NewItem(std::to_string(CharacterPlayer) + what);
}

// --- Flinching

void PlayerControlEvent::Flinch(bool isHitFront, bool isGrounded) {
    if (!isGrounded) {
        auto clips = node->Get<ClipPlayer>();
        if (clips && !clips->IsPlaying("PlayerHitAir")) clips->Play("PlayerHitAir");
        return;
    }
    StopAllTasks();
    const char* motion = isHitFront ? "[Battle] Hit 1 BACKUP" : "[Battle] Hit 2 BACKUP";
    if (FallDownCount) motion = isHitFront ? "[Battle] Hit 3" : gettingUpMotion;
    FallDownCount = false;
    Stagger(motion);
    OnBattlingPlayer();
}

void PlayerControlEvent::Stagger(const char* motion) {
    constexpr float divisor = 3;  // the character is free again after a third of the motion
    SetAnimation(PlayerController::once, motion);
    StartTask(CompleteHitAnim(motion, divisor));
    PlayVoice("_Damage");
}

void PlayerControlEvent::SetAnimation(bool Loop, std::string_view Animation) {
    constexpr float speed = 2;
    constexpr float mix = .2f;  // seconds in which the motion before passes over into this one
    if (controller->player->AnimationName() != Animation) controller->SkeletonChange(Animation, Loop, speed, mix);
}

Task PlayerControlEvent::CompleteHitAnim(std::string DoneAnim, float divisor, float addTime) {
    PlayerAction busyMeanwhile;
    co_await Seconds(controller->player->Duration(DoneAnim) / divisor + addTime);
    bool strikesBack = DoneAnim.starts_with("[Battle] Hit") && playerBehaviourEvent == PlayerBehaviourEvent::Attack;
    if (!strikesBack) playerBehaviourEvent = PlayerBehaviourEvent::Idle;
    if (HitEffect) HitEffect->SetAnimationName("Empty");
    if (DoneAnim == dying) EndDying();
    if (DoneAnim == reviving) EndRevival();
}

// Tells the stage of the death, once.
void PlayerControlEvent::EndDying() {
    bool& stageKnowsOfDeath = controller->controllerScreen->checkDie;
    if (CurHp >= 1 || stageKnowsOfDeath) return;  // he may have been revived while the connection was lost
    stageKnowsOfDeath = true;
    if (auto stage = GeneratorParent::forestGenerator) stage->GameOver();
}

void PlayerControlEvent::EndRevival() {
    if (auto body = node->Get<Shape>()) body->SetEnabled(true);
    controller->isDown = controller->controllerScreen->isDying = controller->controllerScreen->checkDie = false;
}

// The character lies on the ground for `time`; the end of it is the motion of getting up.
Task PlayerControlEvent::StandUp(float time) {
    PlayerAction busyMeanwhile;
    float recovery = controller->player->Duration(gettingUpMotion);
    co_await Seconds(time - recovery);
    if (CurHp < 1) co_return;
    controller->SkeletonChange(gettingUpMotion, PlayerController::once);
    co_await Seconds(recovery);
    controller->isDown = false;
}

// --- Stun

void PlayerControlEvent::SetStun(float duration) {
    if (isStun) return;
    IsStun(true);
    stunDuration = duration;
}
void PlayerControlEvent::IsStun(bool on) {
    isStun = on;
    ActiveStunObj(on);
}
void PlayerControlEvent::ActiveStunObj(bool on) {
    if (stunObj) stunObj->SetActive(on);
}

// --- Freeze: four seconds, each of which costs health

void PlayerControlEvent::Freeze(double damage, bool isHitFront) {
    hitfront = isHitFront;
    isFreeze = true;
    drainDamage = damage;
    if (controller->player->IsPlaying("[Battle] Running")) controller->PlayIdle();
    ShowFreezeEffect(*node->Parent());
    Here::SendCall(*this, "PlayerInstantiateFreeze", {m_photonview->id});
    constexpr float firstDamageAfter = 0, damageEvery = 1;  // seconds
    CallRepeating("SnowDamage", firstDamageAfter, damageEvery);
    CallLater("DuringFreeze", freezeSeconds);
}

void PlayerControlEvent::ShowFreezeEffect(Node& who) {
    auto frost = HitEffectsTimer::Show("FreezeEffect", "freeze", who.Position());
    frost->node->SetParent(&who);
    frost->node->Get<HitEffectsTimer>()->ScheduleHiding(freezeSeconds);
}

// Called once a second while the character is frozen.
void PlayerControlEvent::SnowDamage() {
    auto stage = GeneratorParent::forestGenerator;
    bool hasWon = stage && stage->IsFightOver();
    if (CurHp < 1 || hasWon) return;
    constexpr double lostShare = .02f;
    constexpr bool isCritical = false;
    double damage = MaxHp * lostShare;
    CurHp -= std::floor(damage);
    controller->playerHp = CurHp;
    instantiateHitEffect("Attack Splash");
    InstantiateDamageText(std::floor(damage), isCritical);
    Here::SendCall(*this, "PlayerInstantiateHitEffect", {"Attack Splash", m_photonview->id});
    Here::SendCall(*this, "PlayerInstantiateDamageText", {m_photonview->id, "TakeDamage", damage});
    if (stage) stage->HpSliderChange();
    if (CurHp >= 1) return;
    isFreeze = false;
    CancelDelayedCalls();
    PlayVoice("_Die");
    Die(hitfront, controller->IsGrounded());
}

// Called at the end of the freeze.
void PlayerControlEvent::DuringFreeze() {
    isFreeze = false;
    CancelDelayedCalls("SnowDamage");
}

// --- Death and revival

void PlayerControlEvent::Die(bool isHitFront, bool isGrounded) {
    auto stage = GeneratorParent::forestGenerator;
    ControllerScreen& buttons = *controller->controllerScreen;
    if (!stage || buttons.isDying) return;
    buttons.isDying = true;
    StopFighting(buttons);
    stage->isDelayReviveDone = false;  // until the character has got up again
    if (auto body = node->Get<Shape>()) body->SetEnabled(false);
    controller->StopAllTasks();
    PlayDying();  // the skeleton's motion
    // In raids and in the battle tower the camera stays where it is, and only the boss's death is seen in slow motion.
    const bool isInRaidOrTower = Mode::Now().characterResistsKnockback;  // true only in these two
    if (!isInRaidOrTower) ResetCamera(*stage);
    MirrorForFall(isHitFront);
    PlayerDyingAnimation(isGrounded);  // moves the whole figure up and down, as it is thrown to the ground
    Here::SendCall(*this, "PlayerDyingAnimation", {isGrounded, m_photonview->id});
    for (auto* companion : Pet_ControlEvent::AllOnField())
        if (companion->player == controller) companion->PlayerDead();
    if (!Here::IsSolo()) return;  // for the others the fight goes on
    if (auto hud = UIScreenManager::Instance()->GetActiveScreen("ForestHUDPanel")) hud->node->SetActive(false);
    if (!isInRaidOrTower) stage->SlowMotionWhenDying();
}

// Ends the character's attacks and skills, and everything that a hit has begun.
void PlayerControlEvent::StopFighting(ControllerScreen& buttons) {
    for (auto& effect : {buttons.skillEffectsSpawned, buttons.swordCannon})
        if (effect) effect->SetActive(false);
    buttons.ResetActions();  // else a character that dies in the air would hang there until its skill ends
    StopAllTasks();
    CancelDelayedCalls();
    isFreeze = false;
}

void PlayerControlEvent::PlayDying() {
    controller->SkeletonChange(dying, PlayerController::once);
    StartTask(CompleteHitAnim(dying));  // in the end it tells the stage
}

// Call it on a character that was made again after a lost connection. If the character was dying before, it dies now,
// or stands up if it has been revived meanwhile.
void PlayerControlEvent::ResumeDying() {
    ControllerScreen& buttons = *controller->controllerScreen;
    if (!buttons.isDying) return;
    if (CurHp >= 1) {
        buttons.isDying = buttons.checkDie = false;
        return;
    }
    if (auto body = node->Get<Shape>()) body->SetEnabled(false);
    PlayDying();
}

// Moves the camera back to its place, and ends a companion's cut scene.
void PlayerControlEvent::ResetCamera(GeneratorParent& stage) {
    constexpr float size = 8.25f;
    if (auto camera = Camera::Main()) {
        camera->node->SetLocalPosition(Mode::Now().eye);
        camera->size = size;
    }
    if (!stage.petCutSceneCanvas) return;
    while (stage.petCutSceneCanvas->ChildCount() > 0) {
        Ref<Node> shown = stage.petCutSceneCanvas->Child(0);
        shown->SetActive(false);
        shown->SetParent({});
    }
}

// Mirrors the character's whole node, if it must fall to its other side. The figure is turned back in it, so that it
// keeps looking the same way.
void PlayerControlEvent::MirrorForFall(bool isHitFront) {
    bool& flipX = controller->player->flipX;
    if (isHitFront != flipX) return;
    Ref<Node> root = node->Parent();
    Vec3 scale = root->LocalScale();
    root->SetLocalScale({-std::abs(scale.x), scale.y, scale.z});
    Here::SendCall(*this, "PlayerLocalScale", {root->LocalScale(), m_photonview->id});
    flipX = !flipX;
}

void PlayerControlEvent::PlayerDyingAnimation(bool isGrounded) {
    auto clips = node->Get<ClipPlayer>();
    if (isGrounded && clips && !clips->IsPlaying("PlayerDyingGround")) clips->Play("PlayerDyingGround");
}

Task PlayerControlEvent::CompleteReviveAnim(std::string DoneAnim) {
    if (Revive) {
        Revive->node->SetActive(true);
        Revive->SetAnimationName("Revive");
    }
    Here::SendCall(*this, "PlayerRevive", {"Revive", m_photonview->id});
    co_await Seconds(controller->player->Duration(DoneAnim));
    if (Revive) {
        Revive->node->SetActive(false);
        Revive->SetAnimationName("");
    }
    Here::SendCall(*this, "PlayerRevive", {"empty", m_photonview->id});
}

// --- Effects and texts

void PlayerControlEvent::instantiateHitEffect(const std::string& skillName) {
    hitTint = 1;
    if (!HitEffect) return;
    HitEffect->node->SetActive(true);
    HitEffect->SetAnimationName("");  // so that it also starts again
    HitEffect->SetAnimationName(skillName);
}
void PlayerControlEvent::RespawnCooldownText(const std::string& text) {
    if (respawnCooldownText) respawnCooldownText->text = text;
}
void PlayerControlEvent::RespawnCooldownActive(bool on) {
    if (!respawnCooldownText) return;
    respawnCooldownText->SetEnabled(on);
    bool mirrored = node->Parent()->LocalScale().x < 0;
    respawnCooldownText->node->Parent()->SetLocalRotation({0, mirrored ? 180.f : 0.f, 0});
}
