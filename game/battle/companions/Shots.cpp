// Companions' shots: they fly towards the target, or fall on it at once.
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/rules/Pool.h"
#include "game/battle/shots/EnemyBullet.h"

FIELDS(PetDamage, Component, parentCompanion)

namespace {
constexpr float asLongAsShield = -1;  // the companion's shield over the player

// Companions whose skill has lasting shots. `first` and `second`: how many seconds each of the two shots stays.
struct LastingSkillShot {
    std::string_view whose;
    float first, second;
    bool loops, isDrawnInFront;
};
}  // namespace
constexpr LastingSkillShot lastingSkillShots[] = {
    {"Hillary", 12, 12, true, false},   {"Mia", 2.634f, 0, true, false},
    {"Nerissa", 0, 0, false, true},     {"Arachmite", 5.1f, 0, false, true},
    {"Agni", 5.3f, 5.3f, true, false},  {"Alexia", asLongAsShield, asLongAsShield, true, false},
    {"TempestHeron", 3, 0, true, false}};

void Pet_ControlEvent::InstantiateBullet(const std::string& attackAnim, Ref<Node> destination, int counter,
                                         float baseOnDistance, bool) {
    bool isSkill = attackAnim.find("Skill") != attackAnim.npos;
    bool hasFirstShot = disRegardSkill1 ? !isSkill : hasSkill1;
    bool hasSecondShot = isSkill && hasSkill2;
    constexpr bool first = false, second = true;  // values for `isSecondShot`
    if (hasFirstShot) Fire(attackAnim, destination, counter, baseOnDistance, first);
    if (hasSecondShot) Fire(attackAnim, destination, counter, baseOnDistance, second);
}

// Gives the shot its figure: "bullet" if it flies, "lightpillar" if it falls on the target, "blessing" if it falls on a
// fighter and stays with him.
static void Draw(SkeletonAnimation& figure, const std::string& whose, bool falls, bool stays) {
    std::string picture = whose + " bullet";
    if (falls) picture = whose + (stays ? " blessing" : " lightpillar");
    bool isSetByTemplate = !figure.skeleton.empty() && !figure.skeleton.starts_with(whose);
    if (isSetByTemplate || figure.skeleton == picture) return;
    figure.skeleton = picture;
    figure.Initialize();
}

static int AttackNumberOf(const std::string& motion) {
    if (motion.find("Skill") != motion.npos) return Pet_ControlEvent::skillAttack;
    return motion.find("Attack2") != motion.npos ? 2 : 1;
}

static std::string ShotMotion(const std::string& motion, int shotNumber, bool eachShotHasItsOwn, bool isSecondShot) {
    if (shotNumber != 1 && eachShotHasItsOwn) return motion + std::to_string(shotNumber);
    return isSecondShot ? motion + "2" : motion;
}

void Pet_ControlEvent::Fire(const std::string& motion, Ref<Node> whom, int shotNumber, float skillX,
                            bool isSecondShot) {
    int attack = AttackNumberOf(motion);
    bool skill = attack == skillAttack;
    const Attack& blow = attacks[std::size_t(attack - 1)];
    Ref<Node> shot = Pool::Take((isSecondShot ? petName : OriginalName) + "BulletForest");
    bool fromBelow = OriginalName == "Tempeste" && attack == 2 && shotNumber == 2;
    shot->SetPosition(node->Position() + (fromBelow ? Vec3{0, -1, -.1f} : m_bulletHeight));
    shot->SetActive(true);

    auto figure = shot->Get<SkeletonAnimation>();
    auto bullet = shot->Get<EnemyBullet>();
    Draw(*figure, OriginalName, skill && bullet->isSkillDirectToPlayer, isBulletSkillFollowPosition);
    shot->GetOrAdd<PetDamage>()->parentCompanion = node;
    if (auto box = shot->GetInChildren<Shape>(true)) box->node->name = OriginalName + (skill ? "Skill" : "Attack");
    bullet->enemy = pet->node;
    bullet->characterEnemy = whom;
    bullet->PetDamageName = OriginalName;
    bullet->isFromPet = true;
    bullet->hasSkill1 = skill && !isSecondShot;
    bullet->hasSkill2 = isSecondShot;
    bullet->attackName = ShotMotion(motion, shotNumber, blow.different, isSecondShot);
    bullet->isBulletSkillFollowPosition = skill && isBulletSkillFollowPosition;
    bullet->baseOnDurationValue = attack == 2 && OriginalName == "Warlock" ? .6f : 0;
    Aim(*bullet, attack, shotNumber, skillX, isSecondShot);

    figure->loop = false;
    figure->order = 30;
    figure->flipX = pet->flipX;
    if (skill) MakeSkillShotLast(*bullet, *figure, isSecondShot);
    figure->SetAnimationName("");  // so that it also starts again
    figure->SetAnimationName(bullet->attackName);
    if (OriginalName == "Hilera" && !isSecondShot) {
        bullet->bulletSpeed = skill ? .2f : .5f;
        if (skill) bullet->CompleteAnimation();
    }
    bullet->canMove = blow.flies;
    bullet->CheckDirectAttack();
}

// Sets how far the shot flies, or for a skill that aims at a place, where it falls.
void Pet_ControlEvent::Aim(EnemyBullet& bullet, int attack, int shotNumber, float skillX, bool isSecondShot) const {
    constexpr float beyondReach = 3;
    float forwards = pet->flipX ? 1 : -1, reach = AttackReach(attack);
    bullet.origPosition = node->Position().x;
    bullet.isSkillBaseOnDistance = isSkillBaseOnDistance;
    bullet.baseOnDistanceValue = skillX;
    if (!isSecondShot) {
        reach += beyondReach;
        bullet.baseOnDistanceValue += float(shotNumber - 1) * forwards;  // each shot falls farther than the last
    }
    bullet.distance = reach * forwards;
}

void Pet_ControlEvent::MakeSkillShotLast(EnemyBullet& bullet, SkeletonAnimation& figure, bool isSecondShot) const {
    for (auto& one : lastingSkillShots) {
        if (one.whose != OriginalName) continue;
        float seconds = isSecondShot ? one.second : one.first;
        if (seconds == asLongAsShield) {  // another player's companion may have no `player` here
            float drainRate = player ? player->ShieldDrainRate() : PhotonControl::playerShieldDrainRate;
            seconds = PetAdditionalAbsorbDamageToPlayerDuration / drainRate;
        }
        bullet.baseOnDurationValue = std::max(seconds, 0.f);
        figure.loop = one.loops && bullet.baseOnDurationValue > 0;
        if (one.isDrawnInFront) figure.order++;
    }
}
