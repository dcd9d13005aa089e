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

// In some modes a player alone stays on one tile, and a party's monsters stay on tile 2.
static bool IsClosed(const Shape& tileArea) {
    if (!Mode::Now().soloPlayerStaysOnFirstTile) return false;
    if (Here::IsSolo()) return true;
    constexpr int openTile = 2;
    auto ground = ScrollingScript::Instance();
    return ground && std::ranges::any_of(ground->layer.DetectLayerNumber, [&tileArea](auto& area) {
               return area.node == tileArea.node && area.number != openTile;
           });
}

// At the ends of a shared field, a monster goes on four tiles further. Returns how far to the right; 0 elsewhere.
static float ShiftAtEnd(const Shape& tileArea) {
    constexpr float fourTiles = 124;
    if (tileArea.node->name == "LeftSide") return fourTiles;
    return tileArea.node->name == "RightSide" ? -fourTiles : 0;
}

void EnemyDetectLayer::OnTriggerEnter(Shape& other) {
    const Mode& mode = Mode::Now();
    if (other.node->Tag() != TagNames::DetectLayer || !mode.tilesCarryMonsters || mode.hasMonsterAreas) return;
    if (!Here::IsRoomMaster()) return;
    if (IsClosed(other)) return other.node->SetActive(false);  // it attaches nobody any more
    const float shift = ShiftAtEnd(other);
    const bool isAtEnd = shift != 0;
    if (isAtEnd && Here::IsSolo()) return;

    Ref<Node> monster = node->Parent(), tile = other.node->Parent();
    LayerName = tile->name;
    if (auto ground = ScrollingScript::Instance())
        FollowLayerManager::Run(monster, std::max(ground->layer.FirstLayer.IndexOf(tile), 0), LayerName);
    if (auto body = node->Get<EnemyControlEvent>()) body->LayerName = LayerName;
    constexpr float halfTile = 15.5f;
    const Vec3 at = monster->LocalPosition();
    if (isAtEnd && at.x > halfTile) monster->SetLocalPosition({at.x + shift, at.y, at.z});
}

void EnemyMovingLimit::OnLateFrame() {
    Vec3 at = node->Position();
    float x = std::clamp(at.x, leftLimit, std::max(leftLimit, rightLimit));
    if (x != at.x) node->SetPosition({x, at.y, 0});
}
