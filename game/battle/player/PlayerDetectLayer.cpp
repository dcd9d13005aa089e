#include "game/battle/player/PlayerDetectLayer.h"

#include "engine/world/Shape.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/FollowLayer.h"
#include "game/battle/stage/ScrollingScript.h"
#include "game/core/records/TagNames.h"
#include "game/core/state/Scenes.h"

FIELDS(PlayerDetectLayer, Component)

void PlayerDetectLayer::OnTriggerEnter(Shape& other) {
    Node& area = *other.node;
    if (area.Tag() != TagNames::DetectLayer || area.name == "LeftSide" || area.name == "RightSide") return;
    if (Here::IsSolo() && Mode::Now().soloPlayerStaysOnFirstTile) return area.SetActive(false);
    auto character = node->Get<PlayerController>();
    bool isCompanion = !character;
    if (!Here::IsMine(*this) || (isCompanion && Here::IsSolo())) return;
    auto ground = ScrollingScript::Instance();
    if (!ground) return;
    LayerName = area.Parent()->name;
    int tile = std::max(ground->layer.FirstLayer.IndexOf(area.Parent()), 0);
    FollowLayerManager::Run(isCompanion ? node : character->parent, tile, LayerName);
    if (character) character->LayerName = LayerName;
}
