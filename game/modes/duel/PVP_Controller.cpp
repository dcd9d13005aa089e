#include "game/modes/duel/PVP_Controller.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "game/battle/effects/DamageTexts.h"
#include "game/battle/effects/HitEffectsTimer.h"
#include "game/battle/rules/Pool.h"
#include "game/core/formulas/GameFormulas.h"
#include "game/core/sound/SoundManager.h"
#include "game/modes/duel/PVP_Generator.h"

FIELDS(PVP_Controller, Component)
FIELDS(PVP_EnemyBullet, Component)

// What differs between the three kinds of fighter.
struct PVP_Controller::Habits {
    const char *idle, *running, *hit, *dying;  // names of motions
    float reach, speed;                        // `reach` in units, `speed` in units a second
    bool walksHomeAfterBlow;
    float secondsAtHome;  // before it walks to its next target
    static const Habits loneCharacter, characterInTeam, companion;
};
constexpr PVP_Controller::Habits PVP_Controller::Habits::loneCharacter{.idle = "[Battle] Idle1",
                                                                       .running = "[Battle] Running",
                                                                       .hit = "[Battle] Hit 1 BACKUP",
                                                                       .dying = "[Battle] Dying",
                                                                       .reach = 4,
                                                                       .speed = 6,
                                                                       .walksHomeAfterBlow = false,
                                                                       .secondsAtHome = 0};
constexpr PVP_Controller::Habits PVP_Controller::Habits::characterInTeam{.idle = "[Battle] Idle1",
                                                                         .running = "[Battle] Running",
                                                                         .hit = "[Battle] Hit 1 BACKUP",
                                                                         .dying = "[Battle] Dying",
                                                                         .reach = 2,
                                                                         .speed = 7,
                                                                         .walksHomeAfterBlow = true,
                                                                         .secondsAtHome = 1};
constexpr PVP_Controller::Habits PVP_Controller::Habits::companion{.idle = "Idle",
                                                                   .running = "Walking",
                                                                   .hit = "Hit1",
                                                                   .dying = "Dying",
                                                                   .reach = 1.6f,
                                                                   .speed = 6,
                                                                   .walksHomeAfterBlow = true,
                                                                   .secondsAtHome = 1.5f};

const PVP_Controller::Habits& PVP_Controller::OwnHabits() const {
    if (kind == Character) return Habits::loneCharacter;
    if (kind == TeamFighter) return Habits::characterInTeam;
    return Habits::companion;
}

constexpr Vec3 middleOfField{0, 0, 0};

void PVP_Controller::Play(const std::string& motion, float pace, bool loop) {
    figure->loop = loop;
    figure->timeScale = pace;
    if (figure->AnimationName() != motion || !loop) {
        figure->SetAnimationName("");  // so that the same motion begins again
        figure->SetAnimationName(motion);
    }
}
float PVP_Controller::MotionLength(const std::string& motion) const { return std::max(.2f, figure->Duration(motion)); }
void PVP_Controller::Face(Vec3 at) {  // figures are made looking to the left
    float apart = at.x - node->Position().x;
    if (apart != 0) figure->flipX = apart > 0;
}

// Companions have sounds of their own, characters one of several voices.
void PVP_Controller::PlayVoice(const char* companionSuffix, const char* characterSound, int voiceCount) {
    if (kind == Companion) return SoundManager::PlaySFX(name + companionSuffix);
    std::string sound = characterSound + std::to_string(Random(1, voiceCount));
    SoundManager::PlaySFX((gender ? "FemaleS_" : "MaleS_") + sound);
}

void PVP_Controller::ShowSkillEffect(const std::string& skill) {
    SoundManager::PlaySFX(skill);
    if (!Templates::Find(skill + " Skill")) return;
    Ref<Node> effect = skillEffect = Pool::Take(skill + " Skill");
    effect->FindInTree("Parts")->SetLocalScale({figure->flipX ? 1.f : -1.f, 1, 1});
    effect->SetParent(node, false);
    effect->SetLocalPosition({0, 0, -.05f});
    effect->SetActive(true);
    effect->Get<HitEffectsTimer>()->ScheduleHiding(MotionLength("[Skill] " + skill));
}

void PVP_Controller::EndSkill() {
    if (skillEffect && skillEffect->Parent() == node) skillEffect->SetActive(false);
    skillEffect = {};
}

void PVP_Controller::OnFirstFrame() { Begin(); }
void PVP_Controller::OnFrame() {
    auto duel = PVP_Generator::Instance();
    if (duel && !duel->isOver && IsAlive()) gauge = std::min(gauge + Time::delta, secondsToFillGauge);
}
void PVP_Controller::Begin() {
    figure = node->GetInChildren<SkeletonAnimation>();
    home = node->Position();
    Face(middleOfField);
    currentAction = StartTask(Enter());
}
Task PVP_Controller::Enter() {
    constexpr float entrance = 1.3f;
    Loop(OwnHabits().idle);
    co_await Seconds(entrance);
    co_await Fight();
}

Task PVP_Controller::Fight() {
    auto duel = PVP_Generator::Instance();
    while (!duel->isOver) {
        KeepOrChooseTarget();
        if (!target) {
            Loop(OwnHabits().idle);
            co_await NextFrame();
            continue;
        }
        if (gauge >= secondsToFillGauge) gauge = 0;  // only for its bar: it casts no skill by it
        co_await WalkToTarget();
        if (!target || duel->isOver) continue;  // others may have struck it down meanwhile
        Face(target->node->Position());
        co_await StrikeTarget();
        ReleaseTarget();
        if (OwnHabits().walksHomeAfterBlow) co_await WalkHome();
    }
    Loop(OwnHabits().idle);
}

void PVP_Controller::KeepOrChooseTarget() {
    if (target && target->IsAlive()) return;
    ReleaseTarget();
    target = PVP_Generator::Instance()->Pick(*this);
}

Task PVP_Controller::WalkToTarget() {
    auto duel = PVP_Generator::Instance();
    if (shoots) co_return;  // from where it stands
    while (target && !duel->isOver && !ReachTarget()) co_await NextFrame();
}

Task PVP_Controller::WalkHome() {
    auto duel = PVP_Generator::Instance();
    if (!shoots)
        while (!duel->isOver && !StepTowards(home)) co_await NextFrame();
    Face(middleOfField);
    Loop(OwnHabits().idle);
    co_await Seconds(OwnHabits().secondsAtHome);
}

// Gives up its target, so that others can pick it.
void PVP_Controller::ReleaseTarget() {
    if (target && target->hitter == Ref<PVP_Controller>(this)) target->hitter = {};
    target = {};
}

// Nobody steps back from his target. Otherwise a hero and a companion who had chosen each other ran away side by side,
// because the hero wants to stand further off.
bool PVP_Controller::ReachTarget() {
    constexpr float near = .1f, inFront = .01f;  // it is drawn in front of its target
    Vec3 own = node->Position(), foe = target->node->Position();
    float apart = own.x - foe.x, reach = OwnHabits().reach;
    bool isNearEnough = std::fabs(apart) <= reach + near;
    if (isNearEnough && std::fabs(own.y - foe.y) <= near) {
        node->SetPosition({own.x, own.y, foe.z - inFront});
        return true;
    }
    Vec3 goal{foe.x + (apart > 0 ? reach : -reach), foe.y, foe.z - inFront};
    if (isNearEnough) goal.x = own.x;
    StepTowards(goal);
    return false;
}
bool PVP_Controller::StepTowards(Vec3 goal) {  // true once it has arrived
    constexpr float near = .05f;
    Vec3 way = goal - node->Position();
    float left = way.Length(), step = OwnHabits().speed * Time::delta;
    if (left <= near) return true;
    Face(goal);
    Loop(OwnHabits().running);
    node->SetPosition(left <= step ? goal : node->Position() + way * (step / left));
    return false;
}

PVP_Controller::Skill* PVP_Controller::ChooseReadySkill() {
    std::vector<Skill*> ready;
    for (auto& skill : skills)
        if (!skill.used && skill.cost <= mp) ready.push_back(&skill);
    return ready.empty() ? nullptr : ready[std::size_t(Random(0, int(ready.size()) - 1))];
}

std::string PVP_Controller::NextMotion(const Skill* skill) {
    if (skill) return "[Skill] " + skill->name;
    if (kind == Companion) return "Attack" + std::to_string(Random(1, 2));
    constexpr int last = 4;  // every fourth blow ends a combo; the blows before it come in any order
    combo = combo % last + 1;
    return "[Attack] Basic Combo " + std::to_string(combo == last ? last : Random(1, last - 1));
}

// Two times in five it uses one of its skills, if one is ready. Otherwise returns null, for an ordinary blow.
PVP_Controller::Skill* PVP_Controller::UseSkill() {
    const bool wantsSkill = Random(0, 4) < 2;
    Skill* skill = wantsSkill ? ChooseReadySkill() : nullptr;
    if (!skill) return nullptr;
    skill->used = true;
    mp -= skill->cost;
    return skill;
}

Task PVP_Controller::StrikeTarget() {
    const Skill* skill = UseSkill();
    const std::string motion = NextMotion(skill);
    const float pace = kind == Companion || skill ? 1.f : 1.5f;
    isAttacking = true;
    isCasting = skill;
    Play(motion, pace);
    if (skill) {
        PlayVoice("Skill", "Battle0", 6);
        ShowSkillEffect(skill->name);
    } else
        PlayVoice(motion.c_str(), "Attack0", 4);
    const float length = MotionLength(motion) / pace;
    co_await Seconds(length / 2);
    resistsInterruption = false;  // only until it has struck again
    LandBlow(skill);
    co_await Seconds(length / 2);
    isAttacking = isCasting = false;
}

void PVP_Controller::LandBlow(const Skill* skill) {
    constexpr float blowReach = 5.9f;
    const bool inReach = target && std::fabs(target->node->Position().x - node->Position().x) <= blowReach;
    if (kind != Companion && !skill) {
        if (inReach) SoundManager::PlaySFX("SlashHitEffect");
        SoundManager::PlaySFX("SlashMiss");
    }
    if (shoots) {
        // `hitter` of the target stays set until the shot arrives, so that nobody else picks this target.
        PVP_Generator::Instance()->Shoot(*this, skill);
        target = {};
    } else if (inReach)
        target->Struck(*this, skill);
}

// A character that fights alone goes on with its skill, and with its first blow after an interruption. Other fighters
// go on with their blow, unless a skill hits them.
bool PVP_Controller::IsInterruptedBy(bool skill) const {
    if (kind == Character) return !isCasting && !resistsInterruption;
    return skill || !isAttacking;
}

void PVP_Controller::Fall() {
    EndSkill();
    if (kind == Companion) SoundManager::PlaySFX(name + "Dying");
    currentAction.Stop();
    ReleaseTarget();
    figure->order -= 3;  // the fallen must not hide those who still fight
    Play(OwnHabits().dying);
    PVP_Generator::Instance()->OnFighterFallen(*this, MotionLength(OwnHabits().dying));
}

void PVP_Controller::Struck(PVP_Controller& attacker, bool bySkill) {
    if (!CanBeHurtBy(attacker)) return;
    const double attack = attacker.RandomAttack();
    const bool isCritical = !bySkill && TakesCriticalHit();
    const double damage = GameFormulas::PlayerTotalDamage(attack, defense, isCritical);
    hp -= damage;
    ShowDamage(damage, isCritical);
    if (!IsAlive()) return Fall();
    CryOut();
    if (bySkill) EndSkill();  // the effect of its own skill vanishes
    if (IsInterruptedBy(bySkill)) Interrupt();
}

double PVP_Controller::RandomAttack() const { return attackMin + Random(0.f, 1.f) * (attackMax - attackMin); }
void PVP_Controller::CryOut() { PlayVoice("Hit", "Hit0", 3); }

bool PVP_Controller::CanBeHurtBy(const PVP_Controller& attacker) const {
    if (!IsAlive() || PVP_Generator::Instance()->isOver) return false;
    const bool fightsAlone = kind == Character;
    const bool isTargetOfAttacker = hitter.Get() == &attacker;  // in a team, others can't hurt it
    return fightsAlone || isTargetOfAttacker;
}

bool PVP_Controller::TakesCriticalHit() const {
    if (kind == Companion) return false;
    const auto chance = GameFormulas::PlayerCritRate(float(dexterity));  // by the dexterity of the one who is struck
    return Random(0.f, 1.f) <= chance;
}

void PVP_Controller::ShowDamage(double damage, bool isCritical) {
    const bool isOwn = side == PVP_Generator::ownSide;
    const char* style = isOwn ? "TakeDamage" : isCritical ? "CritDamage" : "NormalColor";
    constexpr Vec3 overHead{0, 5.3f};
    DamageTexts::Show(node->DrawnPosition() + overHead, damage, style);
    if (auto effect = node->FindInTree("HitEffect")) {
        effect->SetActive(false);  // so that it begins again
        effect->SetActive(true);
    }
    PVP_Generator::Shake();
    const bool isPlayerAlone = isOwn && kind == Character;
    if (isPlayerAlone) PVP_Generator::Instance()->screenRedness = 1;
}

void PVP_Controller::Interrupt() {
    currentAction.Stop();
    isAttacking = isCasting = false;
    resistsInterruption = true;
    currentAction = StartTask(PlayHitReaction());
}
Task PVP_Controller::PlayHitReaction() {
    Play(OwnHabits().hit);
    co_await Seconds(MotionLength(OwnHabits().hit));
    co_await Fight();
}

void PVP_EnemyBullet::OnFixedStep() {
    constexpr float aStep = .35f, near = .05f;
    if (!target || !target->IsAlive() || !shooter) return node->Destroy();
    Vec3 goal = target->node->DrawnPosition() + Vec3{0, 1, -.01f}, way = goal - node->Position();
    float left = way.Length();
    if (left > aStep + near) return node->SetPosition(node->Position() + way * (aStep / left));
    target->Struck(*shooter.Get(), isSkill);
    if (target->hitter == shooter) target->hitter = {};
    node->Destroy();
}
