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
    if (attack == 3) return petSkillDistance;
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
    if (Chance::Part(.01f) <= .2f && CanUseSkill()) return 3;
    return notHaveAttack2 ? 1 : Chance::Whole(1, 2);
}

// --- Beginning an attack or the skill

void Pet_ControlEvent::PetAttack(int attack, Ref<Node> target, bool isPlayerTarget) {
    if (petBehaviourEvent == State::Skill) return;
    FaceToDestination(target->Position().x);
    auto& stage = GeneratorParent::forestGenerator;
    bool occupied = (stage && stage->petCutSceneCanvas && stage->petCutSceneCanvas->ChildCount() > 0) ||
                    (player->controllerScreen && player->controllerScreen->isUseSkill);
    if (attack == 3 && premiumCompanion && occupied) attack = Chance::Whole(1, 2);
    if (attack != 3 || IsSkillCoolingDown()) {
        if (kind != PetKind::SupportBuff) AttackNormal(attack == 1 || notHaveAttack2 ? 1 : 2, target);
        return;
    }
    if (skillBuffIncludeItself || skillBuffIncludeCompanion || skillBuffIncludePlayer) FindAllAllies();
    tempSkillCooldown = origSkillCooldown;
    randomAttack = 3;
    if (ShowsCutScene()) {
        stage->isPetDoingSkill = true;
        petBehaviourEvent = State::Attack;
        action.Stop();
        scene = StartTask(PetCutScene(target, isPlayerTarget));
    } else
        CastSkill(target, isPlayerTarget);
}

void Pet_ControlEvent::AttackNormal(int attack, Ref<Node> target) {
    randomAttack = attack;
    StartTask(SetAttack(attack, target, 0));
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

void Pet_ControlEvent::CastSkill(Ref<Node> target, bool isPlayerTarget) {
    if (isBulletSkillFollowPosition) {  // one shot for each fighter whom the skill is meant for
        if (skillBuffIncludeItself) StartTask(SetAttack(3, node, 0));
        for (auto* companion : AllOnField())
            if (skillBuffIncludeCompanion && companion != this && IsAlly(*companion) &&
                companion->thisPetInfo->tempPetHp >= 1)
                StartTask(SetAttack(3, companion->node, 0));
        if (skillBuffIncludePlayer) StartTask(SetAttack(3, leader, 0));
        if (skillDebuff && !isPlayerTarget) StartTask(SetAttack(3, target, 0));
    } else {
        float ahead = pet->flipX ? petSkillDistance : -petSkillDistance;
        StartTask(SetAttack(3, target, isSkillBaseOnDistance ? node->Position().x + ahead : 0));
    }
    if (OriginalName == "Treant" && !premiumCompanion) StartTask(TreantSkill());
    PlaySFX("Skill");
    Begin(isSkillSuperArmor ? State::Skill : State::Attack, "Skill");
}

// --- Its shots

Task Pet_ControlEvent::SetAttack(int attack, Ref<Node> whom, float skillX) {
    std::string motion = motions[attack - 1];
    for (int shot = 1;; shot++) {
        const Attack& own = attacks[std::size_t(attack - 1)];
        if (shot > std::min(own.shots, own.waits.Count())) co_return;
        if (player->controllerScreen && player->controllerScreen->isDying) co_return;
        while (pet->timeScale == 0) co_await NextFrame();
        co_await Seconds(own.waits[shot - 1] / (attack == 3 ? 1 : std::max(petAttackSpeedTimeScale, .1f)));
        if (attack == 3) SetCompanionSkillInUse(false);
        if (!whom) co_return;
        Shoot(motion, whom, shot, skillX);
    }
}

void Pet_ControlEvent::Shoot(const std::string& motion, Ref<Node> whom, int shot, float skillX) {
    InstantiateBullet(motion, whom, shot, skillX);
    auto view = whom->Get<NetworkView>();
    Here::SendCall(*this, "InstantiateBullet", {motion, view ? view->id : 0, shot, true, skillX, ViewId()});
}

// --- The end of a motion

void Pet_ControlEvent::Begin(PetBehaviourEvent behaviour, const std::string& motion) {
    petBehaviourEvent = behaviour;
    remainingRestSeconds = 0;
    if (blade) blade->name = OriginalName + (motion == "Skill" ? "Skill" : "Attack");
    PetAnim(motion, false);
    action.Stop();
    action = StartTask(CompleteAnim(motion));
}

void Pet_ControlEvent::EndSkill() {
    auto& stage = GeneratorParent::forestGenerator;
    if (randomAttack == 3 && stage) {
        stage->petUseSkill = stage->isPetDoingSkill = false;
        stage->companionSkillKills = {};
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
    for (float gone = 0, length = pet->Duration(motion); gone <= length;) {
        co_await NextFrame();
        if (pet->timeScale != 0) gone += Time::delta;
    }
    if (petBehaviourEvent == State::Dying) {
        if (isSummon) {
            Here::Remove(node);
        } else {
            Here::SendCall(*this, "DisablePet", {ViewId()}, RoomTarget::OthersBuffered);
            node->SetActive(false);
        }
        co_return;
    }
    FinishAction();
}

// --- Treant's skill moves him forward

Task Pet_ControlEvent::TreantSkill() {
    treanOrigPosition = node->Position().x;
    co_await Seconds(std::min(1.533333f, pet->Duration("Skill") / 2));
    isTreantWillMove = true;
}

void Pet_ControlEvent::MoveTreant() {
    float side = pet->flipX ? 1 : -1, end = treanOrigPosition + side * petSkillDistance;
    Vec3 at = node->Position();
    Step({end + side * 1.5f * petSkillDistance, at.y, at.z}, .5f);
    if (side * (node->Position().x - end) >= -.2f) isTreantWillMove = false;
}

// --- The cut scene before some skills

bool Pet_ControlEvent::ShowsCutScene() const {
    using namespace GameInformation;
    auto& stage = GeneratorParent::forestGenerator;
    return premiumCompanion && Here::IsSolo() && stage && stage->petCutSceneCanvas && Mode::Now().allowsCutScenes &&
           isAutoPlay() && !Forest3xSpeedOn() && PlayerSaveData::playerSaveData.CompanionSkillCutApply;
}
