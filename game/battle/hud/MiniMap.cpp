#include "game/battle/hud/MiniMap.h"

#include "engine/core/Time.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Graphics.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/EnemyInfo.h"

FIELDS(MiniMap, Component, player)
FIELDS(Forest_MiniMap, Component)

void MiniMap::OnCreated() { instance = this; }
void MiniMap::OnFirstFrame() {
    if (Mode::Now().hasSingleTile) node->SetActive(false);
}

// The strip reaches 54 units to each side of the camera, and shows what is near on a larger scale.
float MiniMap::Place(float x) const {
    constexpr float reach = 54, near = 14;
    auto camera = Camera::Main();
    float middle = camera ? camera->node->Position().x : 0, half = node->Size().x / 2 - 16;
    const float away = std::clamp((x - middle) / reach, -1.f, 1.f);
    // also from -1 to 1, but it changes faster near the middle
    const float stretched = away * (reach + near) / (std::abs(away) * reach + near);
    return stretched * half;
}
void MiniMap::OnFrame() {
    if (auto ownCharacter = PlayerController::playerController(); ownCharacter && player)
        player->SetAnchoredPosition({Place(ownCharacter->parent->Position().x), 0});
}

Ref<Node> MiniMap::AddMonster(Ref<Node> monster) {
    Ref<Node> mark = Node::Create(monster->name, node);
    mark->SetRect({.sizeDelta = {26, 26}});
    auto picture = mark->Add<Image>();
    picture->hit = false;
    auto own = mark->Add<Forest_MiniMap>();
    own->enemy = monster->Child(0);
    const bool isBoss = own->enemy->name == "GdIndicator";
    picture->sprite = Sprites::Find("forestbundle", isBoss ? "boss monster icon" : "monster icon");
    own->OnFrame();
    if (player) player->MakeLastSibling();  // in front of those whom he fights
    return mark;
}

// --- A monster's mark

void Forest_MiniMap::OnFrame() {
    constexpr int pause = 3;  // frames in which a mark moves by less than a pixel
    const bool isItsTurn = Time::frame % pause == node->id % pause;
    if (info && !isItsTurn) return;
    if (!enemy) return node->Destroy();
    if (!info) info = enemy->Get<EnemyInfo>();
    const bool isFallenMonster = info && info->Dead() && enemy->name != "GdIndicator";  // a fallen boss keeps his mark
    if (isFallenMonster) return node->Destroy();
    auto map = MiniMap::Get();
    if (!map) return;
    node->SetAnchoredPosition({PlaceOn(*map), 0});
    LookAtPlayer();
}

// Returns the monster's place, but never one behind the player's face.
float Forest_MiniMap::PlaceOn(const MiniMap& map) const {
    const float place = map.Place(enemy->Position().x);
    if (!map.player) return place;
    constexpr float monsterWidth = 22;
    const float face = map.player->AnchoredPosition().x, beside = (map.player->Size().x + monsterWidth) / 2;
    const bool isCovered = std::abs(place - face) < beside;
    if (!isCovered) return place;
    return place < face ? face - beside : face + beside;
}

void Forest_MiniMap::LookAtPlayer() {
    auto ownCharacter = PlayerController::playerController();
    const float toPlayer = ownCharacter ? ownCharacter->parent->Position().x - enemy->Position().x : 0;
    if (toPlayer == 0) return;
    const bool isPlayerToTheRight = toPlayer > 0;
    Axisint = isPlayerToTheRight ? 1 : 2;
    node->Get<Image>()->flipX = isPlayerToTheRight;
}
