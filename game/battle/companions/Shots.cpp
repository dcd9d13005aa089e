// Companions' shots: they fly towards the target, or fall on it at once.
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/rules/Pool.h"
#include "game/battle/shots/EnemyBullet.h"

FIELDS(PetDamage, Component, parentCompanion)

namespace {
// Companions whose skill has lasting shots. `first` and `second`: how many seconds each of the two shots stays; -1: as
// long as the companion's shield over the player.
struct LastingSkillShot {
    std::string_view whose;
    float first, second;
    bool loops, isDrawnInFront;
};
}  // namespace
constexpr LastingSkillShot lastingSkillShots[] = {
    {"Hillary", 12, 12, true, false},    {"Mia", 2.634f, 0, true, false},   {"Nerissa", 0, 0, false, true},
    {"Arachmite", 5.1f, 0, false, true}, {"Agni", 5.3f, 5.3f, true, false}, {"Alexia", -1, -1, true, false},
    {"TempestHeron", 3, 0, true, false}};

void Pet_ControlEvent::InstantiateBullet(const std::string& attackAnim, Ref<Node> destination, int counter,
                                         float baseOnDistance, bool) {
    bool skill = attackAnim.find("Skill") != attackAnim.npos;
    if (disRegardSkill1 ? !skill : hasSkill1) Fire(attackAnim, destination, counter, baseOnDistance, false);
    if (hasSkill2 && skill) Fire(attackAnim, destination, counter, baseOnDistance, true);
}

// Gives the shot its figure: "bullet" if it flies, "lightpillar" if it falls on the target, "blessing" if it falls on a
// fighter and stays with him.
static void Draw(SkeletonAnimation& figure, const std::string& whose, bool falls, bool stays) {
    std::string picture = whose + " bullet";
    if (falls) picture = whose + (stays ? " blessing" : " lightpillar");
    bool own = !figure.skeleton.empty() && !figure.skeleton.starts_with(whose);  // set by the shot's template
    if (own || figure.skeleton == picture) return;
    figure.skeleton = picture;
    figure.Initialize(true);
}

static int AttackNumberOf(const std::string& motion) {
    if (motion.find("Skill") != motion.npos) return 3;
    return motion.find("Attack2") != motion.npos ? 2 : 1;
}

void Pet_ControlEvent::Fire(const std::string& motion, Ref<Node> whom, int shotNumber, float skillX,
                            bool isSecondShot) {
    int attack = AttackNumberOf(motion);
    bool skill = attack == 3, right = pet->flipX;
    const Attack& own = attacks[std::size_t(attack - 1)];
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
    bullet->attackName = motion;
    if (shotNumber != 1 && own.different)
        bullet->attackName += std::to_string(shotNumber);
    else if (isSecondShot)
        bullet->attackName += "2";
    bullet->origPosition = node->Position().x;
    float side = right ? 1 : -1, reach = AttackReach(attack);
    bullet->baseOnDistanceValue = skillX;
    if (!isSecondShot) {
        reach += 3;
        bullet->baseOnDistanceValue += float(shotNumber - 1) * side;
    }
    bullet->distance = reach * side;
    bullet->isBulletSkillFollowPosition = skill && isBulletSkillFollowPosition;
    bullet->isSkillBaseOnDistance = isSkillBaseOnDistance;
    bullet->baseOnDurationValue = attack == 2 && OriginalName == "Warlock" ? .6f : 0;

    figure->loop = false;
    figure->order = 30;
    figure->flipX = right;
    if (skill) MakeSkillShotLast(*bullet, *figure, isSecondShot);
    figure->SetAnimationName("");
    figure->SetAnimationName(bullet->attackName);
    if (OriginalName == "Hilera" && !isSecondShot) {
        bullet->bulletSpeed = skill ? .2f : .5f;
        if (skill) bullet->CompleteAnimation();
    }
    bullet->canMove = own.flies;
    bullet->CheckDirectAttack();
}

void Pet_ControlEvent::MakeSkillShotLast(EnemyBullet& bullet, SkeletonAnimation& figure, bool isSecondShot) const {
    for (auto& one : lastingSkillShots) {
        if (one.whose != OriginalName) continue;
        float seconds = isSecondShot ? one.second : one.first;
        if (seconds < 0)  // another player's companion may have no `player` here
            seconds = PetAdditionalAbsorbDamageToPlayerDuration /
                      (player ? player->ShieldDrainRate() : PhotonControl::playerShieldDrainRate);
        bullet.baseOnDurationValue = std::max(seconds, 0.f);
        figure.loop = one.loops && bullet.baseOnDurationValue > 0;
        if (one.isDrawnInFront) figure.order++;
    }
}
