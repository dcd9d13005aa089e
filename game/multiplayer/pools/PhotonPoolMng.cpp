#include "game/multiplayer/pools/PhotonPoolMng.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/state/Scenes.h"
#include "game/flow/settings/SettingsScreen.h"

using namespace GameInformation;

bool PhotonPoolMng::Lobby() { return Scenes::Active() == "Lobby" || Scenes::Active() == "Mine"; }

static Ref<Node> AddSilhouette(Ref<Node> character) {
    constexpr Vec3 middle{0, 2.94f, .6f};  // of the body
    constexpr int inFrontOfHouses = 17;
    Ref<Node> silhouette = Node::Create("silhouette", character);
    silhouette->SetLocalPosition(middle);
    auto shade = silhouette->Add<SpriteRenderer>();
    shade->sprite = Sprites::Find("silhouette");
    shade->order = inFrontOfHouses;
    shade->color.a = .5f;
    return silhouette;
}

void PhotonPoolMng::Add(const std::string& owner, NetworkView& view, bool isPlayer) {
    if (view.IsMine()) return;
    ShownObject seen{.view = view.id, .object = view.node, .figure = view.node->GetInChildren<SkeletonAnimation>(true)};
    if (isPlayer) seen.silhouette = AddSilhouette(view.node);
    Apply(pool[owner].emplace_back(std::move(seen)));
}

void PhotonPoolMng::Remove(int viewId) {
    auto isGone = [&](const ShownObject& seen) { return seen.view == viewId || !seen.object; };
    for (auto& [owner, objects] : pool) std::erase_if(objects, isGone);
}

void PhotonPoolMng::Apply(ShownObject& seen) {
    if (!seen.object) return;
    const bool isHidden = Lobby() && PlayerSaveData::playerSaveData.Character_Shadow;
    if (seen.figure) seen.figure->node->SetActive(!isHidden);
    if (seen.silhouette) seen.silhouette->SetActive(isHidden);
}

void PhotonPoolMng::HideReSet() {
    for (auto& [owner, all] : pool)
        for (auto& seen : all) Apply(seen);
}

static const bool poolHandlersRegistered = [] {
    SettingsScreen::SetHide = [](bool) { PhotonPoolMng::HideReSet(); };
    RoomClient& game = RoomClient::Game();
    game.onInstantiated = [](NetworkView& view, const std::string& pattern) {
        if (auto* owner = view.client->FindPlayer(view.owner))
            PhotonPoolMng::Add(owner->name, view, pattern.find("Player") != pattern.npos);
    };
    game.onRemoved = [](NetworkView& view) { PhotonPoolMng::Remove(view.id); };
    game.onDisconnected = PhotonPoolMng::Clear;
    return true;
}();
