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
    Vec3 at = field ? Vec3() : companion.Position();
    if (field) shot->SetParent(field, false);
    shot->SetLocalPosition({at.x, at.y, at.z - .1f});
    shot->SetActive(true);
    auto figure = shot->Get<SkeletonAnimation>();
    if (figure->skeleton.empty()) {
        figure->skeleton = name + " bullet";
        figure->Initialize(true);
    }
    figure->flipX = toTheRight;
    figure->loop = false;
    figure->SetAnimationName(motion);
    auto bullet = shot->Get<Pet_CollectionBullet>();
    bullet->attackName = motion;
    bullet->origPosition = at.x;
    static const List<std::string> around = {"Hillary", "Alexia", "Dina", "Dinaofmoon"};
    if (motion.starts_with("Skill") && around.Contains(name)) bullet->distance = 0;  // their skills stay around them
    if (toTheRight) bullet->distance = -bullet->distance;
    bullet->CheckDirectAttack();
    return bullet;
}

void Pet_CollectionBullet::CheckDirectAttack() {
    auto falls = [&](const char* part, bool directly) { return directly && attackName.find(part) != attackName.npos; };
    if (distance != 0 && !falls("Attack1", isAttack1DirectToPlayer) && !falls("Attack2", isAttack2DirectToPlayer) &&
        !falls("Skill", isSkillDirectToPlayer))
        return;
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

Task Pet_Collection::SetAttack(std::string motion, int attack) {
    std::string stem = node->name.substr(0, node->name.find("(Clone)"));
    if (auto word = stem.find("Collection"); word != stem.npos) stem.erase(word, 10);
    stem = PetRecord::RemoveDigitsAndSpaces(stem);
    for (int shot = 1;; shot++) {
        const Attack& own = attacks.at(std::size_t(attack));
        if (float(shot) > own.shots || shot > own.waits.Count()) co_return;
        co_await Seconds(own.waits[shot - 1]);
        if (attack < 2 && !useSpineEventSound) SoundManager::PlaySFX(stem + (attack ? "Attack2" : "Attack1"));
        Pet_CollectionBullet::Fire(*node, stem, shot > 1 && own.different ? motion + std::to_string(shot) : motion,
                                   node->GetInChildren<SkeletonAnimation>(true)->flipX, field);
    }
}
