#include "game/battle/shots/Launch.h"

#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/rules/Pool.h"
#include "game/battle/rules/Ready.h"
#include "game/battle/shots/EnemyBullet.h"
#include "game/battle/shots/SpriteSheetAnimation.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/tables/Dungeons.h"

using From = EnemyControlEvent::ShotOrigin;

// Whether the monster's shots can fly diagonally, burst at their end, and hurt several times. Newer monsters have such
// shots, and in late stages all monsters.
static bool IsNewMonsterKind(const std::string& monster) {
    using namespace GameInformation;
    constexpr int firstLateStage = 165;
    return MonsterNames::NewMonsterList.Contains(monster) ||
           (Mode::Now().type == ForestType::FOREST && StageAvailable >= firstLateStage);
}

// Returns "NagaBulletSprite_Skill" for the skill of "Naga" if there is such a template, else "NagaBulletSprite". For a
// newer monster without a template of its own it is "NagaNewBulletSprite": then a general template is copied.
static std::string ShotTemplateName(const std::string& monster, const std::string& attack) {
    std::string base = SpriteSheetAnimation::RemoveDigitsAndDashes(monster), name = base + "BulletSprite";
    for (const char* kind : {"Attack2", "Skill"})
        if (attack.find(kind) != std::string::npos && Templates::Find(name + "_" + kind)) return name + "_" + kind;
    return IsNewMonsterKind(monster) && !Templates::Find(name) ? base + "NewBulletSprite" : name;
}

static std::string SpriteSheetNameOf(std::string monster, std::string attack) {
    if (monster == "WildMoss2") monster = "WildMoss";
    if (monster.find("Brandberg") != std::string::npos) attack = "Attack2";
    return monster + "_" + attack;
}

Vec3 Shots::Chest(const EnemyControlEvent& monster) {
    constexpr float ground = -2.7f, up = 1.4f;
    Vec3 body = monster.node->Position();
    bool twoAxes = Mode::Now().walksOnTwoAxes;  // then a target stands as high as the monster, and monsters are small
    return {body.x, twoAxes ? monster.Root()->Position().y + up / 2 : ground + up, body.z};
}

Vec3 Shots::Hand(const EnemyControlEvent& monster, const Ref<Node>& hand) {
    Vec3 body = monster.node->Position(), at = hand->Position();
    if (monster.enemy->flipX) at.x = 2 * body.x - at.x;
    return at;
}

Ref<Node> Shots::Launch(EnemyControlEvent& monster, const std::string& attack, Ref<Node> target,
                        const ShotOptions& flight) {
    Ref<Node> shot = Pool::Take(ShotTemplateName(monster.node->name, attack));
    shot->SetPosition(flight.from);
    Vec3 scale = shot->LocalScale();
    shot->SetLocalScale({scale.x * flight.scale.x, scale.y * flight.scale.y, scale.z});
    if (auto box = shot->Get<Shape>()) {
        box->kind = Shape::Kind::Capsule;
        box->radius = flight.radius;
        box->height = flight.height;
    }
    shot->SetActive(true);
    bool looksRight = monster.enemy->flipX;

    auto bullet = shot->Get<EnemyBullet>();
    bullet->enemy = monster.node;
    bullet->characterEnemy = target;
    bullet->attackName = attack;
    bullet->hasSkill1 = true;
    bullet->isFromPet = false;
    if (flight.speed >= 0) bullet->bulletSpeed = flight.speed;
    bullet->CheckDirectAttack();
    bullet->distance = looksRight ? flight.reach : -flight.reach;
    bullet->origPosition = monster.node->Position().x;
    bullet->canMove = true;

    auto picture = shot->Get<SpriteSheetAnimation>();
    picture->SpriteName = SpriteSheetNameOf(monster.node->name, attack);
    picture->CustomEndOfFrame = flight.endures;
    picture->AnimationLoop = flight.loops;
    picture->Init();
    picture->SetSortingLayer(flight.order);
    bool alwaysLooksRight = monster.node->name.find("Stag") != std::string::npos && attack == "Attack1";
    picture->SetFlipX(looksRight || alwaysLooksRight);
    picture->StartAnim(flight.reach, bullet->bulletSpeed, attack);
    return shot;
}

// --- Shots of ordinary monsters

// `handNumber`: from which of its hands the monster shoots, from 1. Skills have a hand of their own.
static Vec3 Start(const EnemyControlEvent& monster, const std::string& attack, int handNumber) {
    Vec3 body = monster.node->Position();
    constexpr float high = 4.6f;
    if (monster.shotsFrom == From::Body) return body;
    if (monster.shotsFrom == From::High) return {body.x, high, body.z};
    Ref<Node> hand = attack.find("Skill") != std::string::npos ? monster.SkillChargingPos : monster.ChargingPos;
    if (handNumber > 1 && attack.find("Attack") != std::string::npos) {
        int furtherHand = handNumber - 2;  // index of the hands after the first one
        if (furtherHand < monster.AddChargingPos.Count())
            hand = monster.AddChargingPos[furtherHand];
        else
            LogError(monster.node->name + " has no hand " + std::to_string(handNumber));
    }
    return monster.shotsFrom == From::Ground || !hand ? Shots::Chest(monster) : Shots::Hand(monster, hand);
}

// The skeleton's event can say which hand the shot starts from: "Attack1:3" means the third one. Otherwise each shot of
// an attack (`count`: how many it has fired before) starts from the next hand.
static void LaunchMonsterShot(EnemyControlEvent& monster, const std::string& attackAnim, int count, Ref<Node> target) {
    auto words = Split(attackAnim, ':');
    const std::string& attack = words[0];
    int handNumber = words.Count() > 1 ? ParseInt(words[1]) : 1 + std::min(count, monster.AddChargingPos.Count());
    ShotOptions flight{.from = Start(monster, attack, handNumber), .reach = 1.2f * monster.rangeDistance1};
    if (monster.shotsFrom == From::High) {
        flight.scale = {2.5f, 2.5f, 1};
        flight.endures = true;
    }
    if (monster.node->name.find("Glanel") != std::string::npos && attack.find("Skill") != std::string::npos) {
        flight.scale = {2, 2, 1};
        flight.radius = .7f;
        flight.height = 3;
    }
    Ref<Node> shot = Shots::Launch(monster, attack, target, flight);
    // The picture appears high above the target, so the hit box is moved down to the target.
    if (monster.shotsFrom == From::High) shot->Get<Shape>()->centre = {0, -2};
}

// How a companion's hit box strikes: whether it is a shot, and which function ends it after a hit. A shot that appears
// at its target has no such function, so it can hit others, too.
static CompanionAttack CompanionAttackOf(PetDamage& box) {
    auto& bullet = box.shot;
    if (!bullet) return {};
    CompanionAttack attack{.shot = true, .skill = bullet->IsAttack("Skill")};
    bool fliesThrough = attack.skill && (bullet->PetDamageName == "Ariel" || bullet->PetDamageName == "Hilera");
    if (!bullet->AppearsAtTarget() && !fliesThrough)
        attack.end = [](Shape& hit) { PetDamage::Of(hit)->shot->DestroyObject(); };
    return attack;
}

static const bool launchersRegistered = [] {
    EnemyControlEvent::launchShot = LaunchMonsterShot;
    Hits::companionAttackOf = CompanionAttackOf;
    return Ready::Add([](Ready& ready) {
        constexpr int atOnce = 3;
        for (auto& kind : GameInformation::monsterKinds)
            for (const char* attack : {"Attack1", "Attack2", "Skill"}) {
                ready.Object(ShotTemplateName(kind.name, attack), atOnce);
                for (const Sprite& picture : SpriteSheetAnimation::Sheet(SpriteSheetNameOf(kind.name, attack)))
                    ready.Picture(picture);
            }
    });
}();
