// A companion's attacks and its skill, from the choice to the end of the motion.
#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Speed.h"
#include "game/core/state/Stage.h"

using State = Pet_ControlEvent::PetBehaviourEvent;

static const char* const motions[] = {"Attack1", "Attack2", "Skill"};

// --- Choosing an attack

float Pet_ControlEvent::AttackReach(int attack) const {
    if (attack == skillAttack) return petSkillDistance;
    return attack == 2 ? petAttack2Distance : petAttack1Distance;
}

void Pet_ControlEvent::SetCompanionSkillInUse(bool reserved) {
    if (auto& stage = GeneratorParent::forestGenerator) stage->petUseSkill = reserved;
}
bool Pet_ControlEvent::CanUseSkill() const {
    auto& stage = GeneratorParent::forestGenerator;
    return !IsSkillCoolingDown() && randomCooldownFromStart <= 0 && !isSummon && !(stage && stage->petUseSkill);
}

double Pet_ControlEvent::SkillBlow() const {
    return 2 * petSkillDamageMultiplier * (1 + thisPetInfo->SkillDamage * .01);
}

int Pet_ControlEvent::ChooseAttackNumber() const {
    bool prefersSkill = Chance::Roll() <= .2f;
    if (prefersSkill && CanUseSkill()) return skillAttack;
    return notHaveAttack2 ? 1 : Chance::RandomInt(1, 2);
}

// --- Beginning an attack or the skill

void Pet_ControlEvent::PetAttack(int attack, Ref<Node> target, bool isPlayerTarget) {
    if (petBehaviourEvent == State::Skill) return;
    FaceToDestination(target->Position().x);
    if (attack == skillAttack && premiumCompanion && IsAnotherSkillShown()) attack = Chance::RandomInt(1, 2);
    if (attack == skillAttack && !IsSkillCoolingDown()) return StartSkill(target, isPlayerTarget);
    if (kind == PetKind::SupportBuff) return;  // it has only its skill
    AttackNormal(attack == 1 || notHaveAttack2 ? 1 : 2, target);
}

// A companion's cut scene, or a skill of the player.
bool Pet_ControlEvent::IsAnotherSkillShown() const {
    auto& stage = GeneratorParent::forestGenerator;
    bool isCutSceneShown = stage && stage->petCutSceneCanvas && stage->petCutSceneCanvas->ChildCount() > 0;
    return isCutSceneShown || (player->controllerScreen && player->controllerScreen->isUseSkill);
}

void Pet_ControlEvent::StartSkill(Ref<Node> target, bool isPlayerTarget) {
    if (skillBuffIncludeItself || skillBuffIncludeCompanion || skillBuffIncludePlayer) FindAllAllies();
    tempSkillCooldown = origSkillCooldown;
    randomAttack = skillAttack;
    if (!ShowsCutScene()) return CastSkill(target, isPlayerTarget);
    GeneratorParent::forestGenerator->isPetDoingSkill = true;
    petBehaviourEvent = State::Attack;
    action.Stop();
    scene = StartTask(PetCutScene(target, isPlayerTarget));
}

void Pet_ControlEvent::AttackNormal(int attack, Ref<Node> target) {
    randomAttack = attack;
    StartTask(SetAttack(attack, target));
    PlaySFX(motions[attack - 1]);
    Begin(State::Attack, motions[attack - 1]);
}

// Marks everybody whom the skill is meant for, so that it reaches each of them only once.
void Pet_ControlEvent::FindAllAllies() {
    for (auto* companion : AllOnField())
        if (IsAlly(*companion) && (companion == this ? skillBuffIncludeItself : skillBuffIncludeCompanion))
            companion->isPetWillBuffCompanion[std::size_t(petEquippedIndex)] = true;
    isPetWillBuffPlayer = skillBuffIncludePlayer;
}

// Shoots once at each fighter for whom the skill is meant.
void Pet_ControlEvent::ShootAtAllWhomSkillReaches(Ref<Node> target, bool isPlayerTarget) {
    if (skillBuffIncludeItself) StartTask(SetAttack(skillAttack, node));
    if (skillBuffIncludeCompanion)
        for (auto* companion : AllOnField()) {
            const bool canBeHelped = companion != this && IsAlly(*companion) && companion->thisPetInfo->tempPetHp >= 1;
            if (canBeHelped) StartTask(SetAttack(skillAttack, companion->node));
        }
    if (skillBuffIncludePlayer) StartTask(SetAttack(skillAttack, leader));
    if (skillDebuff && !isPlayerTarget) StartTask(SetAttack(skillAttack, target));
}

void Pet_ControlEvent::CastSkill(Ref<Node> target, bool isPlayerTarget) {
    if (isBulletSkillFollowPosition) {
        ShootAtAllWhomSkillReaches(target, isPlayerTarget);
    } else if (isSkillBaseOnDistance) {
        float ahead = pet->flipX ? petSkillDistance : -petSkillDistance;
        StartTask(SetAttack(skillAttack, target, node->Position().x + ahead));
    } else {
        StartTask(SetAttack(skillAttack, target));
    }
    if (OriginalName == "Treant" && !premiumCompanion) StartTask(TreantSkill());
    PlaySFX("Skill");
    Begin(isSkillSuperArmor ? State::Skill : State::Attack, "Skill");
}

// --- Its shots

Task Pet_ControlEvent::SetAttack(int attack, Ref<Node> whom, float skillX) {
    std::string motion = motions[attack - 1];
    const Attack& blow = attacks[std::size_t(attack - 1)];
    for (int shot = 1; shot <= std::min(blow.shots, blow.waits.Count()); shot++) {
        if (player->controllerScreen && player->controllerScreen->isDying) co_return;
        while (pet->timeScale == 0) co_await NextFrame();
        float speedFactor = attack == skillAttack ? 1 : std::max(petAttackSpeedTimeScale, .1f);
        co_await Seconds(blow.waits[shot - 1] / speedFactor);
        if (attack == skillAttack) SetCompanionSkillInUse(false);
        if (!whom) co_return;
        Shoot(motion, whom, shot, skillX);
    }
}

void Pet_ControlEvent::Shoot(const std::string& motion, Ref<Node> whom, int shot, float skillX) {
    InstantiateBullet(motion, whom, shot, skillX);
    auto view = whom->Get<NetworkView>();
    constexpr bool isParent = true;  // the target is the view's own node, not the figure below it
    Here::SendCall(*this, "InstantiateBullet", {motion, view ? view->id : 0, shot, isParent, skillX, ViewId()});
}

// --- The end of a motion

void Pet_ControlEvent::Begin(PetBehaviourEvent behaviour, const std::string& motion) {
    petBehaviourEvent = behaviour;
    remainingRestSeconds = 0;
    if (blade) blade->name = OriginalName + (motion == "Skill" ? "Skill" : "Attack");
    PetAnim(motion, once);
    action.Stop();
    action = StartTask(CompleteAnim(motion));
}

void Pet_ControlEvent::EndSkill() {
    auto& stage = GeneratorParent::forestGenerator;
    if (randomAttack == skillAttack && stage) {
        stage->petUseSkill = stage->isPetDoingSkill = false;
        stage->companionSkillKills = {};  // missions ask for kills by one use of a skill
    }
}

void Pet_ControlEvent::FinishAction() {
    StopWandering();
    EndSkill();
    targetEnemy = {};
    randomAttack = 0;
    petBehaviourEvent = State::Clear;
}

// Ends the behaviour after the motion's length. Time during which the figure is stopped does not count.
Task Pet_ControlEvent::CompleteAnim(std::string motion) {
    float gone = 0, length = pet->Duration(motion);
    while (gone <= length) {
        co_await NextFrame();
        if (pet->timeScale != 0) gone += Time::delta;
    }
    if (petBehaviourEvent != State::Dying) {
        FinishAction();
    } else if (isSummon) {
        Here::Remove(node);
    } else {
        Here::SendCall(*this, "DisablePet", {ViewId()}, RoomTarget::OthersBuffered);
        node->SetActive(false);
    }
}

// --- Treant's skill moves him forward

Task Pet_ControlEvent::TreantSkill() {
    treanOrigPosition = node->Position().x;
    co_await Seconds(std::min(1.533333f, pet->Duration("Skill") / 2));
    isTreantWillMove = true;
}

void Pet_ControlEvent::MoveTreant() {
    constexpr float speedInSkill = .5f, tolerance = .2f;
    float forwards = pet->flipX ? 1 : -1, end = treanOrigPosition + forwards * petSkillDistance;
    float beyondEnd = end + forwards * 1.5f * petSkillDistance;
    Vec3 at = node->Position();
    Step({beyondEnd, at.y, at.z}, speedInSkill);
    bool hasArrived = forwards * (node->Position().x - end) >= -tolerance;
    if (hasArrived) isTreantWillMove = false;
}

// --- The cut scene before some skills

bool Pet_ControlEvent::ShowsCutScene() const {
    using namespace GameInformation;
    auto& stage = GeneratorParent::forestGenerator;
    bool isPossible = premiumCompanion && Here::IsSolo() && stage && stage->petCutSceneCanvas;
    return isPossible && Mode::Now().allowsCutScenes && isAutoPlay() && !Forest3xSpeedOn() &&
           PlayerSaveData::playerSaveData.CompanionSkillCutApply;
}
