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
    if (Mode::Now().soloPlayerStaysOnFirstTile) {  // a party's monsters then stay on tile 2
        auto isOtherTile = [&](auto& area) { return area.node == other.node && area.number != 2; };
        bool mustStay = Here::IsSolo() || (ground && std::ranges::any_of(ground->layer.DetectLayerNumber, isOtherTile));
        if (mustStay) return other.node->SetActive(false);
    }
    Ref<Node> monster = node->Parent(), tile = other.node->Parent();
    // At the ends of a shared field, a monster goes on four tiles further.
    constexpr float fourTiles = 124, halfTile = 15.5f;
    float shift = 0;
    if (other.node->name == "LeftSide") shift = fourTiles;
    if (other.node->name == "RightSide") shift = -fourTiles;
    if (Here::IsSolo() && shift != 0) return;
    LayerName = tile->name;
    if (ground) FollowLayerManager::Run(monster, std::max(ground->layer.FirstLayer.IndexOf(tile), 0), LayerName);
    if (auto body = node->Get<EnemyControlEvent>()) body->LayerName = LayerName;
    Vec3 at = monster->LocalPosition();
    if (shift != 0 && at.x > halfTile) monster->SetLocalPosition({at.x + shift, at.y, at.z});
}

void EnemyMovingLimit::OnLateFrame() {
    Vec3 at = node->Position();
    float x = std::clamp(at.x, leftLimit, std::max(leftLimit, rightLimit));
    if (x != at.x) node->SetPosition({x, at.y, 0});
}
