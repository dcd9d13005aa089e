#include "game/battle/companions/Pet_Collection.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/companions/PetRecord.h"
#include "game/battle/rules/Pool.h"
#include "game/core/sound/MotionSounds.h"
#include "game/core/sound/SoundManager.h"

FIELDS(Pet_CollectionBullet, Component, isAttack1DirectToPlayer, isAttack2DirectToPlayer, isSkillDirectToPlayer,
       bulletSpeed)
using Shown = Pet_Collection::Attack;
RECORD(Shown, shots, waits, different)
FIELDS(Pet_Collection, Component, useSpineEventSound, attacks, field)

// --- One shot

Ref<Pet_CollectionBullet> Pet_CollectionBullet::Fire(Node& companion, const std::string& name,
                                                     const std::string& motion, bool toTheRight, Ref<Node> field) {
    Ref<Node> shot = CopyTemplate(name + "Bullet");
    if (!shot) return {};
    constexpr bool keepWorldTransform = false;
    Vec3 at = field ? Vec3() : companion.Position();
    if (field) shot->SetParent(field, keepWorldTransform);
    shot->SetLocalPosition({at.x, at.y, at.z - .1f});
    shot->SetActive(true);
    auto figure = shot->Get<SkeletonAnimation>();
    if (figure->skeleton.empty()) {
        figure->skeleton = name + " bullet";
        figure->Initialize();
    }
    figure->flipX = toTheRight;
    figure->loop = false;
    figure->SetAnimationName(motion);
    auto bullet = shot->Get<Pet_CollectionBullet>();
    bullet->attackName = motion;
    bullet->origPosition = at.x;
    static const List<std::string> skillStaysAroundThem = {"Hillary", "Alexia", "Dina", "Dinaofmoon"};
    if (motion.starts_with("Skill") && skillStaysAroundThem.Contains(name)) bullet->distance = 0;
    if (toTheRight) bullet->distance = -bullet->distance;
    bullet->CheckDirectAttack();
    return bullet;
}

void Pet_CollectionBullet::CheckDirectAttack() {
    auto isAttack = [&](const char* name) { return attackName.find(name) != attackName.npos; };
    bool fallsOnTarget = (isAttack1DirectToPlayer && isAttack("Attack1")) ||
                         (isAttack2DirectToPlayer && isAttack("Attack2")) ||
                         (isSkillDirectToPlayer && isAttack("Skill"));
    bool flies = distance != 0 && !fallsOnTarget;
    if (flies) return;
    Vec3 at = node->LocalPosition();
    node->SetLocalPosition({origPosition + distance, at.y, at.z});
    isDestroying = true;
    StartTask(End(node->Get<SkeletonAnimation>()->Duration(attackName)));
}

void Pet_CollectionBullet::OnFixedStep() {
    constexpr float near = .3f;
    if (isDestroying) return;
    Vec3 at = node->LocalPosition(), end{origPosition + distance, at.y, at.z};
    at = MoveTowards(at, end, bulletSpeed);
    node->SetLocalPosition(at);
    if (std::abs(at.x - end.x) > near) return;
    isDestroying = true;
    StartTask(End(0));
}

Task Pet_CollectionBullet::End(float after) {
    co_await Seconds(after);
    auto figure = node->Get<SkeletonAnimation>();
    std::string end = attackName + "End";
    if (figure->State() && figure->State()->data->FindAnimation(end)) {
        figure->SetAnimationName(end);
        co_await Seconds(figure->Duration(end));
    }
    node->Destroy();
}

// --- The companion in the book

void Pet_Collection::OnFirstFrame() {
    if (useSpineEventSound) EnableMotionSounds(*node->GetInChildren<SkeletonAnimation>(true));
}

void Pet_Collection::Shoot(const std::string& motion) {
    int attack = 0;
    if (motion == "Attack2") attack = 1;
    if (motion == "Skill") attack = 2;
    StartTask(SetAttack(motion, attack));
}

// The companion's name, as in the names of its sounds and shots. Its node is called like "Storm
// HeronCollection(Clone)".
static std::string NameOf(const Node& companion) {
    constexpr std::string_view kind = "Collection";
    std::string name = companion.name.substr(0, companion.name.find("(Clone)"));
    if (auto at = name.find(kind); at != name.npos) name.erase(at, kind.size());
    return PetRecord::RemoveDigitsAndSpaces(name);
}

Task Pet_Collection::SetAttack(std::string motion, int attack) {
    std::string name = NameOf(*node);
    bool isSkill = motion == "Skill";
    const Attack& blow = attacks.at(std::size_t(attack));
    for (int shot = 1; float(shot) <= blow.shots && shot <= blow.waits.Count(); shot++) {
        co_await Seconds(blow.waits[shot - 1]);
        if (!isSkill && !useSpineEventSound) SoundManager::PlaySFX(name + (attack == 1 ? "Attack2" : "Attack1"));
        bool hasOwnMotion = shot > 1 && blow.different;
        Pet_CollectionBullet::Fire(*node, name, hasOwnMotion ? motion + std::to_string(shot) : motion,
                                   node->GetInChildren<SkeletonAnimation>(true)->flipX, field);
    }
}
