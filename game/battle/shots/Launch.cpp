#include "game/battle/shots/Launch.h"

#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/world/Shape.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/Pool.h"
#include "game/battle/rules/Ready.h"
#include "game/battle/shots/EnemyBullet.h"
#include "game/battle/shots/SpriteSheetAnimation.h"
#include "game/core/state/Monsters.h"

using From = EnemyControlEvent::ShotsFrom;

// "NagaBulletSprite_Skill" if there is such an object, else "NagaBulletSprite" or the general one.
static std::string ObjectOf(const std::string& monster, const std::string& attack) {
    std::string name = SpriteSheetAnimation::BaseName(monster) + "BulletSprite";
    for (const char* kind : {"Attack2", "Skill"})
        if (attack.find(kind) != std::string::npos && Templates::Find(name + "_" + kind)) return name + "_" + kind;
    return name;
}

Vec3 Shots::Hand(const EnemyControlEvent& monster, const Ref<Node>& hand) {
    Vec3 body = monster.node->Position(), at = hand->Position();
    if (monster.enemy->flipX) at.x = 2 * body.x - at.x;
    return at;
}

Ref<Node> Shots::Launch(EnemyControlEvent& monster, const std::string& attack, Ref<Node> target, const Flight& flight) {
    Ref<Node> shot = Pool::Take(ObjectOf(monster.node->name, attack));
    shot->SetPosition(flight.from);
    Vec3 scale = shot->LocalScale();
    shot->SetLocalScale({scale.x * flight.scale.x, scale.y * flight.scale.y, scale.z});
    if (auto box = shot->Get<Shape>(); box && flight.radius > 0)
        box->kind = Shape::Kind::Capsule, box->radius = flight.radius, box->height = flight.height;
    shot->SetActive(true);
    bool right = monster.enemy->flipX;

    auto bullet = shot->Get<EnemyBullet>();
    bullet->enemy = monster.node, bullet->characterEnemy = target;
    bullet->attackName = attack, bullet->hasSkill1 = true, bullet->isFromPet = false;
    if (flight.speed >= 0) bullet->bulletSpeed = flight.speed;
    bullet->CheckDirectAttack();
    bullet->distance = right ? flight.reach : -flight.reach, bullet->origPosition = monster.node->Position().x;
    bullet->canMove = true;

    auto picture = shot->Get<SpriteSheetAnimation>();
    picture->SpriteName = monster.node->name + "_" + attack;
    picture->CustomEndOfFrame = flight.endures, picture->AnimationLoop = flight.loops;
    picture->Init();
    picture->SetFlipX(right);
    picture->StartAnim(flight.reach, bullet->bulletSpeed, attack);
    return shot;
}

// --- Of ordinary monsters

static Vec3 Start(const EnemyControlEvent& monster, const std::string& attack, int shots) {
    Vec3 body = monster.node->Position();
    constexpr float high = 4.6f;
    if (monster.shotsFrom == From::Body) return body;
    if (monster.shotsFrom == From::High) return {body.x, high, body.z};
    Ref<Node> hand = attack.find("Skill") != std::string::npos ? monster.SkillChargingPos : monster.ChargingPos;
    if (shots > 1 && attack.find("Attack") != std::string::npos && monster.AddChargingPos.Count() >= shots - 1)
        hand = monster.AddChargingPos[shots - 2];
    return monster.shotsFrom == From::Ground || !hand ? Vec3{body.x, Shots::chest, body.z} : Shots::Hand(monster, hand);
}

// An event of the figure can ask for several: "Attack1:3".
static void LaunchPlain(EnemyControlEvent& monster, const std::string& attackAnim, int, Ref<Node> target) {
    auto words = Split(attackAnim, ':');
    int shots = words.Count() > 1 ? ParseInt(words[1]) : 1;
    Flight flight{.from = Start(monster, words[0], shots), .reach = 1.2f * monster.rangeDistance1};
    if (monster.shotsFrom == From::High) flight.scale = {2.5f, 2.5f, 1}, flight.endures = true;
    Shots::Launch(monster, words[0], target, flight);
}

// Boxes that strike for a companion: whether they fly, and how they end.
static Companionship OfCompanion(Shape& box) {
    auto bullet = box.node->GetInParents<EnemyBullet>();
    if (!bullet) return {};
    return {true, bullet->Has("Skill"), [](Shape& hit) { hit.node->GetInParents<EnemyBullet>()->DestroyObject(); }};
}

static const bool connected = [] {
    EnemyControlEvent::launch = LaunchPlain;
    Hits::shotOf = OfCompanion;
    return Ready::Add([](Ready& ready) {
        constexpr int atOnce = 3;
        for (auto& monster : GameInformation::MonsterNameSpawn)
            for (const char* attack : {"Attack1", "Attack2", "Skill"}) {
                ready.Object(ObjectOf(monster, attack), atOnce);
                for (const Sprite& picture : SpriteSheetAnimation::Sheet(monster + "_" + attack))
                    ready.Picture(picture);
            }
    });
}();
