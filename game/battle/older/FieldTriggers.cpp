// Trigger areas that the objects of a field can have: they start the next wave, stop the player at the edges of the
// map, and let skills hurt monsters again.
#include "engine/world/Shape.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Here.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Scenes.h"

using namespace GameInformation;

class EnemyIndicatorSpawner : public Component {  // starts the next wave when the own character touches it
public:
    Ref<Node> minimapImage;
    void OnTriggerEnter(Shape& other) override;

private:
    Task IndicatorAction();
    bool called = false;
};
FIELDS(EnemyIndicatorSpawner, Component, minimapImage)

void EnemyIndicatorSpawner::OnTriggerEnter(Shape& other) {
    if (other.node->Tag() != "Player" || !Here::IsMine(other) || called) return;
    called = true;
    StartTask(IndicatorAction());
}
Task EnemyIndicatorSpawner::IndicatorAction() {
    co_await NextFrame();
    co_await NextFrame();
    if (auto stage = GeneratorParent::forestGenerator) stage->MonsterSpawnWave();
    if (minimapImage) minimapImage->Destroy();
    node->Destroy();
}

class EnemyDetectNearCamera : public Component {};
FIELDS(EnemyDetectNearCamera, Component)

class Forest_LockMap : public Component {  // stops the player at the map's edges
public:
    float tempAdd = 8.1f;
    void OnTriggerStay(Shape& other) override;
    void OnTriggerExit(Shape& other) override;
};
FIELDS(Forest_LockMap, Component, tempAdd)

static void Lock(Node& who, Shape& edge, float apart, bool locked) {
    const std::string& tag = edge.node->Tag();
    auto player = PlayerController::playerController();
    if (!player || (tag != "LeftSideLock" && tag != "RightSideLock")) return;
    bool left = tag == "LeftSideLock";
    (left ? player->isPlayerCanMoveLeft : player->isPlayerCanMoveRight) = !locked;
    if (!locked) return;
    Ref<Node> holder = edge.node->Parent()->Parent();
    Vec3 at = holder->Position();
    holder->SetPosition({who.Position().x + (left ? -apart : apart), at.y, at.z});
}
void Forest_LockMap::OnTriggerStay(Shape& other) { Lock(*node, other, tempAdd, true); }
void Forest_LockMap::OnTriggerExit(Shape& other) { Lock(*node, other, tempAdd, false); }

// when a skill's hit box touches it, skills may hurt all monsters again
class SkillColliderTrigger : public Component {
public:
    static inline Ref<SkillColliderTrigger> skillColliderTrigger;
    void FindAllEnemySeenInCamera();
    void OnCreated() override { skillColliderTrigger = this; }
    void OnTriggerEnter(Shape& other) override;
};
FIELDS(SkillColliderTrigger, Component)

void SkillColliderTrigger::OnTriggerEnter(Shape& other) {
    if (other.node->Tag() == "skill") FindAllEnemySeenInCamera();
}
void SkillColliderTrigger::FindAllEnemySeenInCamera() {
    if (SceneName != "Forest" && SceneName != "CooperativeForest") return;
    for (auto& monster : BattleField::Of(Combatant::Monster))
        monster.body->Get<EnemyControlEvent>()->isSkillWillDamage = true;
}

// When a companion's hit box touches this, companions may hurt all monsters in view again.
class Pet_ColliderTrigger : public Component {
public:
    void OnTriggerEnter(Shape& other) override;
};
FIELDS(Pet_ColliderTrigger, Component)

void Pet_ColliderTrigger::OnTriggerEnter(Shape& other) {
    if (other.node->Tag() != "PetDamage") return;
    for (auto& foe : BattleField::Of(Combatant::Monster))
        if (auto monster = foe.seen ? foe.body->Get<EnemyControlEvent>() : Ref<EnemyControlEvent>())
            monster->isPetWillDamage = true;
}
