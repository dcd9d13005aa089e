#include "game/battle/spawn/FollowLayer.h"

#include "game/battle/player/PhotonControl.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ScrollingScript.h"

static Vec3 PlayerPosition() {
    auto player = PlayerControllerParent::GetController();
    return player ? player->node->Parent()->Position() : Vec3();
}

static float SelectMonsterPos(int posToPlayer) {
    auto place = Mode::Now().place;
    return place ? place(posToPlayer) : PlayerPosition().x + float(posToPlayer);
}

static Ref<Node> FindTile(int pos, std::string_view layerName) {
    auto ground = ScrollingScript::Instance();
    if (!ground || ground->layer.FirstLayer.empty()) return {};
    auto& tiles = ground->layer.FirstLayer;
    if (Here::IsSolo() || layerName.empty()) return tiles[std::min(pos, tiles.Count() - 1)];
    for (auto& tile : tiles)
        if (tile->name == layerName) return tile;
    return {};
}

static Vec3 PositionOn(const Ref<Node>& ground, int posToPlayer) {
    return {SelectMonsterPos(posToPlayer), ground ? ground->Position().y : 0, PlayerPosition().z + .12f};
}

static void PutOnTile(Ref<Node> obj, int height, Ref<Node> tile) {
    if (tile) obj->SetParent(tile->ChildCount() > height ? tile->Child(height) : tile);
    obj->MarkDrawnSeparately();
}

void FollowLayerManager::Run(Ref<Node> obj, int pos, std::string_view layerName) {
    int height = 0;
    if (obj->name.starts_with("Md")) height = 1;
    if (obj->name.starts_with("Ar")) height = 2;
    PutOnTile(obj, height, FindTile(pos, layerName));
}
void FollowLayerManager::PlaceMonster(Ref<Node> obj, int pos, std::string_view layerName, int posToPlayer) {
    Run(obj, pos, layerName);
    obj->SetPosition(PositionOn(obj->Parent(), posToPlayer));
}
void FollowLayerManager::SetPlayerLayer(Ref<Node> obj, int pos) {
    constexpr int ground = 0;
    PutOnTile(obj, ground, FindTile(pos, ""));
}
Vec3 FollowLayerManager::SpawnPosition(int pos, int posToPlayer) {
    Ref<Node> tile = FindTile(pos, "");
    return PositionOn(tile && tile->ChildCount() ? tile->Child(0) : tile, posToPlayer);
}
