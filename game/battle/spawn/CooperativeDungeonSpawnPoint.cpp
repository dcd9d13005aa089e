#include "game/battle/spawn/CooperativeDungeonSpawnPoint.h"

#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Stage.h"

FIELDS(CooperativeDungeonSpawnPoint, Component, limitedArea)

Ref<CooperativeDungeonSpawnPoint> CooperativeDungeonSpawnPoint::At(int index) {
    auto stage = GeneratorParent::forestGenerator;
    if (!stage || stage->spawnPoints.empty()) return {};
    return stage->spawnPoints[std::clamp(index, 0, stage->spawnPoints.Count() - 1)];
}

Vec3 CooperativeDungeonSpawnPoint::Place(int number) {
    constexpr int inRow = 5;
    return {4 + 2.f * float(number % inRow), -.9f - .3f * float(number / inRow), 1};
}

// --- Its monsters

void CooperativeDungeonSpawnPoint::Stand(Node& monster, Vec3 place) {
    monster.SetParent(node);
    monster.SetLocalPosition(place);
    Vec3 at = monster.Position();
    float depth = at.y * .1f;
    monster.SetPosition({at.x, at.y, depth});
    monster.SetLocalScale({.5f, .5f, .5f});
}

void CooperativeDungeonSpawnPoint::AddMonster(int viewID, EnemyControlEvent& monster, Vec3 home) {
    for (auto& resident : monsters) {
        if (resident.viewID != viewID) continue;
        resident.monster = monster.node->Parent();  // a monster that was made again keeps its entry
        return;
    }
    monsters.Add({viewID, monster.node->Parent(), home});
}

Ref<EnemyControlEvent> CooperativeDungeonSpawnPoint::GetMonster(int viewID) const {
    for (auto& resident : monsters)
        if (resident.viewID == viewID && resident.monster)
            return resident.monster->GetInChildren<EnemyControlEvent>(true);
    return {};
}

bool CooperativeDungeonSpawnPoint::IsAllDying() const {
    return std::none_of(monsters.begin(), monsters.end(), [](auto& resident) {
        if (!resident.monster) return false;
        auto info = resident.monster->template GetInChildren<EnemyInfo>(true);
        return resident.monster->Active() || (info && !info->Dead());
    });
}

void CooperativeDungeonSpawnPoint::RegenAll() {
    for (auto& resident : List<AreaMonster>(monsters)) {  // a copy, because `Respawn` changes the list
        auto monster = GetMonster(resident.viewID);
        if (!monster) continue;
        if (monster->m_eMonsterType == EnemyControlEvent::EMonsterType::STAGE_BOSS) {
            resident.monster->SetActive(false);
            continue;
        }
        Respawn(*resident.monster, resident.home);
        Here::SendCall(*monster, "MonsterRegen", {resident.viewID, resident.home});
    }
}

void CooperativeDungeonSpawnPoint::Respawn(Node& monster, Vec3 home) {
    monster.SetLocalPosition(home);
    monster.SetActive(true);
    // its next death does not count
    if (auto area = monster.GetInChildren<EnemyInfo>(true)->spawnData) area->alreadyDeath = true;
    EnemySpawn_Base::Enter(&monster);
    EnemySpawn_Base::InstantiateEntranceAnimation(&monster);
}

void CooperativeDungeonSpawnPoint::ActiveLimitedArea(bool on) {
    if (limitedArea) limitedArea->SetActive(on);
}

// --- Players and companions in the area

// Returns the root of a player or a companion, null for anything else.
static Ref<Node> PlayerOrCompanionOf(Shape& body) {
    const std::string& tag = body.node->Tag();
    if (tag == "Player") return body.node->Parent();
    return tag == "Pet" ? body.node : Ref<Node>();
}

void CooperativeDungeonSpawnPoint::OnTriggerEnter(Shape& other) {
    bool isPlayer = other.node->Tag() == "Player";
    Ref<Node> root = PlayerOrCompanionOf(other);
    if (!root || (isPlayer && !root->Get<NetworkView>())) return;
    if (isPlayer && Here::IsMine(other)) GameInformation::templeStageIndex = areaIndex;
    if (!closePlayerList.Contains(root)) closePlayerList.Add(root);
}
void CooperativeDungeonSpawnPoint::OnTriggerExit(Shape& other) {
    if (Ref<Node> root = PlayerOrCompanionOf(other)) RemovePlayerObj(root);
}

// A monster of the temple chases only targets in its area.
static const Combatant* NearestTargetInArea(EnemyInfo& monster) {
    auto& inside = monster.spawnData->closePlayerList;
    Vec3 middle = monster.spawnData->node->Position();  // of the area: the monster's own place does not count
    const Combatant* nearest = nullptr;
    float shortest = 0;
    for (auto kind : {Combatant::Companion, Combatant::Character})
        for (auto& other : BattleField::Of(kind)) {
            float distance = (other.at - middle).Length();
            if (other.hp < 1 || !inside.Contains(other.root) || (nearest && distance >= shortest)) continue;
            nearest = &other;
            shortest = distance;
        }
    return nearest;
}
static const bool targetFinderRegistered = [] {
    EnemyControlEvent::findTargetNearSpawnPoint = NearestTargetInArea;
    return true;
}();
