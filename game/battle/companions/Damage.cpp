// Damage to companions: hits, freezing, stuns, and death.
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/effects/DamageTexts.h"
#include "game/battle/effects/HitEffectsTimer.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"

using State = Pet_ControlEvent::PetBehaviourEvent;

static bool Contains(const std::string& text, std::string_view part) { return text.find(part) != text.npos; }

void Pet_ControlEvent::PetTakeDamage(Ref<EnemyControlEvent> enemy, double totalEnemyDamage,
                                     const std::string& enemyName, const std::string& enemyAnimation) {
    if (!pet || thisPetInfo->tempPetHp < 1 || petBehaviourEvent == State::Dying) return;
    bool bySkill = Contains(enemyAnimation, "Skill");
    bool freezes = bySkill && (Contains(enemyName, "SnowLady") || Contains(enemyName, "Snowlady"));
    if (freezes && !isFreeze) return Freeze(totalEnemyDamage);
    float stunSeconds = Mode::Now().stunned;
    bool stuns = stunSeconds > 0 && (bySkill || Contains(enemyAnimation, "AOE"));
    if (stuns && !isFreeze) SetStun(stunSeconds);
    auto& stage = GeneratorParent::forestGenerator;
    bool isInOwnCutScene = premiumCompanion && Here::IsSolo() && stage && stage->petCutSceneCanvas &&
                           stage->petCutSceneCanvas->ChildCount() > 0 &&
                           stage->petCutSceneCanvas->Child(0)->name == OriginalName;
    if (isInOwnCutScene) return;

    if (stage) stage->isPetNoTakenDamage = false;
    int spark = Chance::RandomInt(1, 2);
    HitEffectsDelay(spark);
    Here::SendCall(*this, "HitEffectsDelay", {spark, ViewId()});
    TakeDamage(std::max(totalEnemyDamage, 1.));
    if (petBehaviourEvent == State::Dying) return;
    bool isUsingSkill = Contains(pet->AnimationName(), "Skill");
    bool hasFlinched = !isUsingSkill && Flinch(enemy);
    if (isUsingSkill || hasFlinched) ShowHealthBar();
}

static const char* RandomHitMotion() { return Chance::RandomInt(0, 1) ? "Hit1" : "Hit2"; }

// It does not flinch again before it has recovered from the last hit. Who fights at close quarters is pushed away, but
// goes on with his attack.
bool Pet_ControlEvent::Flinch(Ref<EnemyControlEvent> enemy) {
    bool standsFirm = resistsKnockback && Near();
    if (Near() && !standsFirm && enemy) KnockBack(enemy->Root()->Position());
    if (Contains(pet->AnimationName(), "Hit") && !pet->Ended()) return false;
    PlaySFX("Damage", "Hit");
    if (player)
        if (auto body = player->node->Get<PlayerControlEvent>()) body->OnBattlingPlayer();
    if (!standsFirm) Begin(Near() ? petBehaviourEvent : State::Hit, RandomHitMotion());
    return true;  // its health bar is to be shown
}

bool Pet_ControlEvent::InterruptAction() {
    EndSkill();
    if (!isStun) StopAllTasks();  // a stun's task must go on, because it ends the stun
    PlaySFX("Damage", "Hit");
    Begin(State::Hit, RandomHitMotion());
    return true;  // its health bar is to be shown
}

// Every loss of health goes through here.
void Pet_ControlEvent::TakeDamage(double damage) {
    thisPetInfo->tempPetHp -= damage;
    InstantiateDamageText(damage);
    Here::SendCall(*this, "InstantiateDamageText", {damage, ViewId()});
    if (thisPetInfo->tempPetHp < 1) {
        ShowHealthBar();
        PetDyingAnim();
    }
}

void Pet_ControlEvent::ShowHealthBar() {
    float left = thisPetInfo->Left();
    constexpr bool isShown = true;
    ChangeForegroundHp(left, isShown);
    Here::SendCall(*this, "ChangeForegroundHp", {left, isShown, ViewId()});
}

void Pet_ControlEvent::InstantiateDamageText(double totalEnemyDamage) {
    Vec3 at = spawnPointMonsterText ? spawnPointMonsterText->DrawnPosition() : node->Position() + Vec3{0, 2};
    if (auto show = Mode::Now().showCompanionDamage) return show(at, totalEnemyDamage);
    auto ownCharacter = PlayerControllerParent::GetController();
    DamageTexts::Show(at, totalEnemyDamage, ownCharacter && ownCharacter->side != side ? "NormalColor" : "TakeDamage");
}

void Pet_ControlEvent::ChangeForegroundHp(float fillAmount, bool active) {
    auto& bar = thisPetInfo->foregroundHp;
    if (!bar) return;
    if (active) bar->SetFillAmount(fillAmount);
    bar->node->Parent()->SetActive(active);
}

void Pet_ControlEvent::HitEffectsDelay(int randHitEffect) {
    if (!hitEffect) return;
    std::string motion = "Hit Effect " + std::to_string(randHitEffect);
    hitEffect->node->SetActive(true);
    hitEffect->loop = false;
    hitEffect->SetAnimationName("");  // so that it also starts again
    hitEffect->SetAnimationName(motion);
    hitEffect->node->GetOrAdd<HitEffectsTimer>()->BounceSmokeAnim(motion);
}

// Companions who fight at close quarters are pushed away and shaken.
void Pet_ControlEvent::KnockBack(Vec3 attackerPosition) {
    constexpr float distance = .25f;
    bool comesFromRight = attackerPosition.x > node->Position().x;
    StartTask(ShakeAndPush(comesFromRight ? -distance : distance));
}
Task Pet_ControlEvent::ShakeAndPush(float distance) {
    constexpr int shakeCount = 6;
    for (int i = 0; i < shakeCount; i++) {
        co_await Seconds(.05);
        Vec3 at = node->Position();
        float shake = i % 2 == 0 ? -.3f : .3f;
        node->SetPosition({at.x + shake + distance / shakeCount, at.y, at.z});
    }
}

// Reflects damage to the companion of another player.
void Pet_ControlEvent::DamageReflect(Pet_ControlEvent& rival, double totalEnemyDamage) {
    if (Chance::Roll() <= .15f) return;
    const Pet_Info& info = *thisPetInfo;
    rival.PetTakeDamage({}, totalEnemyDamage - (info.petDef + info.Defence) + info.DamageReflection);
}

// --- Freezing and stuns

static void Show(const Ref<Node>& effect, const char* motion, bool on) {
    if (!effect) return;
    effect->SetActive(on);
    if (auto figure = effect->Get<SkeletonAnimation>(); on && figure) figure->SetAnimationName(motion);
}
void Pet_ControlEvent::ShowFreeze(bool on) { Show(freezeEffect, "freeze", on); }
void Pet_ControlEvent::ShowStun(bool on) { Show(stunEffect, "stun", on); }

void Pet_ControlEvent::Freeze(double damage) {
    drainDamage = damage;
    isFreeze = true;
    ShowFreeze(true);
    Here::SendCall(*this, "InstantiateFreeze", {ViewId()});
    constexpr float firstDamageAfter = 0, damageEvery = 1, lasts = 4;  // seconds
    CallRepeating("SnowDamage", firstDamageAfter, damageEvery);
    CallLater("DuringFreeze", lasts);
}
// Called once a second while it is frozen.
void Pet_ControlEvent::SnowDamage() {
    TakeDamage(thisPetInfo->origPetHp * double(.02f));
    if (petBehaviourEvent != State::Dying) ShowHealthBar();
}
// Called at the end of the freeze.
void Pet_ControlEvent::DuringFreeze() {
    isFreeze = false;
    ShowFreeze(false);
    CancelDelayedCalls("SnowDamage");
}

void Pet_ControlEvent::SetStun(float) {
    if (isStun || thisPetInfo->tempPetHp < 1) return;
    isStun = true;
    StartTask(StunDone());
}
Task Pet_ControlEvent::StunDone() {
    constexpr float stunSeconds = 3;  // whatever the blow or the mode says
    ShowStun(true);
    Here::SendCall(*this, "PetStun", {true, ViewId()});
    co_await Seconds(stunSeconds);
    isStun = false;
    ShowStun(false);
    Here::SendCall(*this, "PetStun", {false, ViewId()});
}

// --- Death

void Pet_ControlEvent::PetDyingAnim() {
    PlaySFX("Die", "Dying");
    constexpr float nothingLeft = 0;
    constexpr bool isBarShown = false;
    ChangeForegroundHp(nothingLeft, isBarShown);
    Here::SendCall(*this, "ChangeForegroundHp", {nothingLeft, isBarShown, ViewId()});
    Leave("Dying");
}

// Ends all that the companion has begun, such as its shield over the player.
void Pet_ControlEvent::Leave(const std::string& motion) {
    EndSkill();
    StopAllTasks();
    CancelDelayedCalls();
    if (isFreeze) DuringFreeze();
    if (isStun) {
        isStun = false;
        Here::SendCall(*this, "PetStun", {false, ViewId()});
    }
    ShowStun(false);
    statModifiers.End(*this);
    if (player && player->absorbDamageCompanion == node) {
        player->absorbDamageCompanion = {};
        player->absorbSeconds = 0;
    }
    if (auto body = node->Get<Shape>()) body->SetEnabled(false);
    Begin(State::Dying, motion);
}

// The player has died: his companions stop and stand still. A summoned one still finishes its attack.
void Pet_ControlEvent::PlayerDead() {
    if (!isMyCompanion || isSummon || petBehaviourEvent == State::Dying) return;
    action.Stop();
    scene.Stop();
    FinishAction();
    pet->timeScale = 1;  // a cut scene may have stopped the figure
    Loop("Idle");
}
