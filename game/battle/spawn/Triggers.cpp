#include "game/battle/spawn/Triggers.h"

#include "engine/world/Shape.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/FollowLayer.h"
#include "game/battle/stage/ScrollingScript.h"
#include "game/core/records/TagNames.h"

FIELDS(EnemyDetectLayer, Component)
FIELDS(EnemyMovingLimit, Component, leftLimit, rightLimit)

void EnemyDetectLayer::OnTriggerEnter(Shape& other) {
    if (other.node->Tag() != TagNames::DetectLayer || !Mode::Now().tilesCarryMonsters || !Here::IsRoomMaster()) return;
    if (Mode::Now().hasMonsterAreas) return;
    auto ground = ScrollingScript::Instance();
    auto leavesArea = [&](auto& area) { return area.node == other.node && area.number != 2; };
    if (Mode::Now().soloPlayerStaysOnFirstTile &&
        (Here::IsSolo() || (ground && std::ranges::any_of(ground->layer.DetectLayerNumber, leavesArea))))
        return other.node->SetActive(false);
    Ref<Node> monster = node->Parent(), tile = other.node->Parent();
    float side = 0;
    if (other.node->name == "LeftSide") side = 1;
    if (other.node->name == "RightSide") side = -1;
    if (Here::IsSolo() && side != 0) return;
    LayerName = tile->name;
    if (ground) FollowLayerManager::Run(monster, std::max(ground->layer.FirstLayer.IndexOf(tile), 0), LayerName);
    if (auto own = node->Get<EnemyControlEvent>()) own->LayerName = LayerName;
    Vec3 at = monster->LocalPosition();
    constexpr float fourTiles = 124, half = 15.5f;
    if (side != 0 && at.x > half) monster->SetLocalPosition({at.x + side * fourTiles, at.y, at.z});
}

void EnemyMovingLimit::OnLateFrame() {
    Vec3 at = node->Position();
    float x = std::clamp(at.x, leftLimit, std::max(leftLimit, rightLimit));
    if (x != at.x) node->SetPosition({x, at.y, 0});
}
