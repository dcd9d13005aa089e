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
    if (bySkill && !isFreeze && (Contains(enemyName, "SnowLady") || Contains(enemyName, "Snowlady"))) {
        drainDamage = totalEnemyDamage;
        isFreeze = true;
        ShowFreeze(true);
        Here::SendCall(*this, "InstantiateFreeze", {ViewId()});
        CallRepeating("SnowDamage", 0, 1);
        return CallLater("DuringFreeze", 4);
    }
    float stun = Mode::Now().stunned;
    if (stun > 0 && (bySkill || Contains(enemyAnimation, "AOE")) && !isFreeze) SetStun(stun);
    auto& stage = GeneratorParent::forestGenerator;
    bool onScreen = premiumCompanion && Here::IsSolo() && stage && stage->petCutSceneCanvas &&
                    stage->petCutSceneCanvas->ChildCount() > 0 &&
                    stage->petCutSceneCanvas->Child(0)->name == OriginalName;
    if (onScreen) return;

    if (stage) stage->isPetNoTakenDamage = false;
    int spark = Chance::Whole(1, 2);
    HitEffectsDelay(spark);
    Here::SendCall(*this, "HitEffectsDelay", {spark, ViewId()});
    TakeDamage(std::max(totalEnemyDamage, 1.));
    if (petBehaviourEvent == State::Dying) return;
    if (Contains(pet->AnimationName(), "Skill") || Flinch(enemy)) ShowHealthBar();
}

// It does not flinch again before it has recovered from the last hit.
bool Pet_ControlEvent::Flinch(Ref<EnemyControlEvent> enemy) {
    bool firm = resistsKnockback && Near();
    if (Near() && !firm && enemy) KnockBack(enemy->Root()->Position());
    if (Contains(pet->AnimationName(), "Hit") && !pet->Ended()) return false;
    PlaySFX("Damage", "Hit");
    if (player)
        if (auto body = player->node->Get<PlayerControlEvent>()) body->OnBattlingPlayer();
    if (!firm) Begin(Near() ? petBehaviourEvent : State::Hit, Chance::Whole(0, 1) ? "Hit1" : "Hit2");
    return true;
}

bool Pet_ControlEvent::InterruptAction() {
    EndSkill();
    if (!isStun) StopAllTasks();  // a stun's task must go on, because it ends the stun
    PlaySFX("Damage", "Hit");
    Begin(State::Hit, Chance::Whole(0, 1) ? "Hit1" : "Hit2");
    return true;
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
    ChangeForegroundHp(left, true);
    Here::SendCall(*this, "ChangeForegroundHp", {left, true, ViewId()});
}

void Pet_ControlEvent::InstantiateDamageText(double totalEnemyDamage) {
    Vec3 at = spawnPointMonsterText ? spawnPointMonsterText->DrawnPosition() : node->Position() + Vec3{0, 2};
    if (auto show = Mode::Now().showCompanionDamage) return show(at, totalEnemyDamage);
    auto own = PlayerControllerParent::GetController();
    DamageTexts::Show(at, totalEnemyDamage, own && own->side != side ? "NormalColor" : "TakeDamage");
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
    hitEffect->SetAnimationName("");
    hitEffect->SetAnimationName(motion);
    hitEffect->node->GetOrAdd<HitEffectsTimer>()->BounceSmokeAnim(motion);
}

// Companions who fight at close quarters are pushed away and shaken.
void Pet_ControlEvent::KnockBack(Vec3 attackerPosition) {
    StartTask(Shake(attackerPosition.x > node->Position().x ? -.25f : .25f));
}
Task Pet_ControlEvent::Shake(float away) {
    constexpr int times = 6;
    for (int i = 0; i < times; i++) {
        co_await Seconds(.05);
        Vec3 at = node->Position();
        node->SetPosition({at.x + (i % 2 ? .3f : -.3f) + away / times, at.y, at.z});
    }
}

// Reflects damage to the companion of another player.
void Pet_ControlEvent::DamageReflect(Pet_ControlEvent& rival, double totalEnemyDamage) {
    if (Chance::Part(.01f) <= .15f) return;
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

void Pet_ControlEvent::SnowDamage() {
    TakeDamage(thisPetInfo->origPetHp * double(.02f));
    if (petBehaviourEvent != State::Dying) ShowHealthBar();
}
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
Task Pet_ControlEvent::StunDone() {  // every stun lasts three seconds
    ShowStun(true);
    Here::SendCall(*this, "PetStun", {true, ViewId()});
    co_await Seconds(3);
    isStun = false;
    ShowStun(false);
    Here::SendCall(*this, "PetStun", {false, ViewId()});
}

// --- Death

void Pet_ControlEvent::PetDyingAnim() {
    PlaySFX("Die", "Dying");
    ChangeForegroundHp(0, false);
    Here::SendCall(*this, "ChangeForegroundHp", {0.f, false, ViewId()});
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
