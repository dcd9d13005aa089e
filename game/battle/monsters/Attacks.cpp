// A monster's attacks and skills: it leans back for half a second, strikes or shoots, and then chases its target again
// or flees a few steps.
#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"
#include "game/battle/hits/EnemyDamage.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/monsters/Moment.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/core/sound/MemoryPool_Sound.h"

using State = EnemyControlEvent::EnemyBehaviourEvent;

// --- Motions

void EnemyControlEvent::Loop(std::string_view motion, float speed) {
    if (!enemy->IsPlaying(motion)) Repeat(motion, speed);
}

void EnemyControlEvent::EnemyAnim(bool loop, std::string_view anim, float timeScale) {
    constexpr int track = 0;
    constexpr float mixSeconds = 0;
    auto* figure = enemy->State();
    LeanBack(0);  // it stands upright again
    if (!figure) return;
    figure->ClearTracks();
    enemy->loop = loop;
    if (!figure->data->FindAnimation(anim) && anim == "Hit3") anim = "Hit2";
    if (figure->data->FindAnimation(anim)) figure->Set(track, anim, loop, mixSeconds);
    figure->timeScale = timeScale;
}

void EnemyControlEvent::Face(bool right) {
    if (!enemyBounceGround || !enemyBounceGround->IsPlaying()) Turn(right);
}

void EnemyControlEvent::Turn(bool right) {
    if (enemy->flipX == right) return;
    enemy->flipX = right;
    if (auto& bar = m_pEnemyInfo->foregroundHp) bar->fillOrigin = right;  // it fills from the side that it looks to
    if (!IsEffectFlip) return;  // then the signs of its effects stay where they are
    for (int i = 0; i < 3; i++)
        if (auto& marker = this->*statusEffects[i].marker) {
            Vec3 at = marker->LocalPosition();
            float x = effectMarkerX[std::size_t(i)];
            marker->SetLocalPosition({right ? -x : x, at.y, at.z});
        }
}

// Time does not count while the monster is frozen.
Task EnemyControlEvent::WaitForMotionEnd(std::string anim, float speed) {
    float length = enemy->Duration(anim) / std::max(speed, .01f);
    for (float gone = 0; gone <= length;) {
        co_await NextFrame();
        if (enemy->timeScale != 0) gone += Time::delta;
    }
}

// --- What a monster does once it has reached its spot

// Stops the earlier action: a monster does one thing at a time.
void EnemyControlEvent::Begin(State behaviour, Task task) {
    action.Stop();
    enemyBehaviourEvent = behaviour;
    action = StartTask(std::move(task));
}

void EnemyControlEvent::StopAction() {
    action.Stop();
    shootTask.Stop();
    enemyBehaviourEvent = State::WalkToPlayer;
}

EnemyControlEvent::Choice EnemyControlEvent::Choose() {
    const bool usesSkill = skills[0].cooldown <= 0 && (isNewMonsterKind || monsterHasSkill) && Chance::RandomInt(0, 1);
    if (usesSkill) return {.skill = true, .number = 0};
    const int attacks = isNewMonsterKind ? 2 : attackCount;
    return {.skill = false, .number = Chance::RandomInt(0, attacks - 1)};
}
float EnemyControlEvent::AttackReach() { return reach; }

void EnemyControlEvent::PerformChoice(Choice next) {
    if (next.number < 0)
        Begin(State::Idle, PauseOnSpot());
    else if (next.skill)
        Begin(State::Skill, EnemySkillAnim(targetObj, next.number));
    else
        Begin(State::Attack, EnemyAttackAnim(targetObj, next.number));
}

Task EnemyControlEvent::PauseOnSpot() {
    constexpr bool mayFlee = true;
    Repeat("Idle");
    co_await WaitForMotionEnd("Idle", 1);
    End(mayFlee);
}

// Ends the present action: the monster chases its target again, or flees.
void EnemyControlEvent::End(bool mayFlee) {
    tempPosition = 0;  // before its next shot it backs off anew
    ReleaseAttackSpot();
    enemy->timeScale = 1;
    const bool flees = mayFlee && Chance::RandomInt(0, 39) == 25;  // once in forty times
    if (flees) {
        const bool right = Chance::RandomInt(0, 1);
        EnemyFleeAnim(right);
    }
    enemyBehaviourEvent = flees ? State::Flee : State::WalkToPlayer;
}

// Leaning back warns the player of a blow, and shows to which side it goes.
Task EnemyControlEvent::WindUp(Ref<Node> target, float seconds) {
    Repeat("Idle");
    if (target) Face(root->Position().x < target->Position().x);
    for (float gone = 0; gone < seconds; gone += Time::delta) {
        LeanBack(gone);
        co_await NextFrame();
    }
    if (target) Face(root->Position().x < target->Position().x);
}

void EnemyControlEvent::LeanBack(float seconds) {
    const bool standsUpright = leans == 0 && seconds == 0;
    if (standsUpright) return;
    leans = seconds;
    constexpr float farthest = 14, secondsToGetThere = .2f;
    const float degrees = farthest * std::min(seconds / secondsToGetThere, 1.f);
    node->SetLocalRotation({0, 0, enemy->flipX ? degrees : -degrees});
}

// Runs in the games that do not decide what the monster does. There only its "Idle" motion shows that it is about to
// strike.
void EnemyControlEvent::ShowWindUpOnRemoteCopy() {
    const bool mayStrike = !Dead() && Moment::Now().isAnyPlayerAlive && !isStunFragment && !isFreezeFragment;
    const bool windsUp = mayStrike && enemy->IsPlaying("Idle");
    LeanBack(windsUp ? leans + Time::delta : 0);
}

Task EnemyControlEvent::EnemyAttackAnim(Ref<Node> target, int atkType) {
    co_await WindUp(target, .5f);
    if (AttackSolo) atkType = 0;  // it always uses its first one
    std::string motion = "Attack" + std::to_string(atkType + 1);
    if (isRanged && !useSpineEventRangeAttack) {  // only the first two attacks can be shots
        if (atkType == 0) SetAttack(motion, ToInt(std::ceil(totalNumberAttack1)), frameForAttack1);
        if (atkType == 1) SetAttack(motion, ToInt(std::ceil(totalNumberAttack2)), frameForAttack2);
    }
    PlayOnce(motion, enemyAttackSpeedTimescale);
    OnAttackStarted(atkType);
    if (!useSpineEventSound) {
        auto& sound = m_pEnemyInfo->attackSounds.at(std::size_t(atkType));
        Sound(motion, sound.delay, sound.from);
    }
    co_await WaitForMotionEnd(motion, enemyAttackSpeedTimescale);
    End(Mode::Now().monstersFlee);
}

Task EnemyControlEvent::EnemySkillAnim(Ref<Node> target, int skill) {
    co_await WindUp(target, skillWindUpSeconds);
    co_await UseSkill(target, skill);
    End(Mode::Now().monstersFlee);
}

Task EnemyControlEvent::UseSkill(Ref<Node> target, int skill) {
    PlayOnce("Skill");
    auto& usedSkill = skills.at(std::size_t(skill));
    if (!useSpineEventRangeAttack) SetAttack("Skill", usedSkill.shots, usedSkill.waits);
    if (dashDistance > 0 && target) StartTask(MoveEnemyTranslate(target->Position()));
    const auto& sound = m_pEnemyInfo->skillSounds[0];
    if (!useSpineEventSound) Sound("Skill", sound.delay, sound.from);
    SkillCooldownStart(skill);
    co_await WaitForMotionEnd("Skill", 1);
}

void EnemyControlEvent::SkillCooldownStart(int skill) { skills.at(std::size_t(skill)).cooldown = skillCooldown; }

Task EnemyControlEvent::MoveEnemyTranslate(Vec3 playerPosition) {
    constexpr float secondsUntilRestart = 1.7f;
    co_await Seconds(dashAfter);
    // It runs `dashDistance` a second. `dashTimeScale` above 1 ends the dash sooner, below 1 later.
    for (float left = dashDistance; left > 0; left -= dashDistance * Time::delta * dashTimeScale) {
        if (isFreezeFragment || isStunFragment) {
            CallLater("RestartMove", secondsUntilRestart);
            co_return;
        }
        Step(Moment::Now(), playerPosition.x, playerPosition, dashDistance * Time::delta);
        co_await NextFrame();
    }
}
void EnemyControlEvent::RestartMove() {
    if (!isFreezeFragment) enemy->timeScale = 1;
}

std::string EnemyControlEvent::SoundName(std::string_view what) const {
    return (isNewMonsterKind || what == "Skill" ? "NewMonster" : "") + OriginalName + std::string(what);
}
void EnemyControlEvent::Sound(std::string_view what, float delay, float startSeconds) {
    constexpr bool isEffect = true, repeats = false;
    MemoryPool_Sound::Instance()->NewItem(SoundName(what), isEffect, repeats, delay, startSeconds);
    if (m_eMonsterType != EMonsterType::NORMAL)
        Here::SendCall(*this, "EnemyPlaySFX", {SoundName(what), int(isEffect), repeats, delay});
}

// --- Shots

void EnemyControlEvent::SetAttack(std::string attackAnim, int shotCount, List<float> shotDelays) {
    shootTask = StartTask(FireShots(std::move(attackAnim), shotCount, std::move(shotDelays)));
}
Task EnemyControlEvent::FireShots(std::string attackAnim, int shotCount, List<float> shotDelays) {
    for (int shot = 0; shot < shotCount && Moment::Now().isAnyPlayerAlive; shot++) {
        co_await Seconds(shotDelays[shot]);
        Shoot(attackAnim, shot);
    }
}

void EnemyControlEvent::Shoot(const std::string& attackAnim, int shot) {
    InstantiateBullet(attackAnim, shot, targetObj);
    auto view = targetObj ? targetObj->Get<NetworkView>() : Ref<NetworkView>();
    Here::SendCall(*this, "InstantiateBullet", {attackAnim, view ? view->id : 0, ViewId(), shot});
}

void EnemyControlEvent::InstantiateBullet(const std::string& attackAnim, int count, Ref<Node> target) {
    if (launchShot) launchShot(*this, attackAnim, count, target);
}
Task EnemyControlEvent::InstantiateBullet(std::string, List<Vec3>, List<Vec3>, float, int, float, Ref<Node>) {
    co_return;
}
