#include "game/battle/stage/ScrollingScript.h"

#include "engine/ui/Camera.h"
#include "engine/world/Shape.h"
#include "game/battle/rules/Mode.h"
#include "game/core/state/Scenes.h"

FIELDS(ScrollingScript, Component, value, BackLayer, ThirdLayer, SecondLayer, FirstLayer, FrontLayer)

void ScrollingScript::OnCreated() {
    instance = this;
    const std::pair<Ref<Node>, List<Ref<Node>>&> rows[] = {{BackLayer, layer.BackLayer},
                                                           {ThirdLayer, layer.ThirdLayer},
                                                           {SecondLayer, layer.SecondLayer},
                                                           {FirstLayer, layer.FirstLayer},
                                                           {FrontLayer, layer.FrontLayer}};
    for (auto& [row, tiles] : rows)
        for (int i = 1; row && i < row->ChildCount(); i++) tiles.Add(row->Child(i));
}

void ScrollingScript::OnFrame() {
    auto camera = Camera::Main();
    if (!Mode::Now().hasEndlessField || !camera || layer.FirstLayer.Count() < 2) return;
    Box sees = camera->VisibleArea();
    const float halfTile = value / 2;
    // As soon as the camera sees the last tile at one end, the tile at the other end moves behind it.
    const float lastTileStarts = layer.FirstLayer.back()->Position().x - halfTile;
    const float firstTileEnds = layer.FirstLayer.front()->Position().x + halfTile;
    if (lastTileStarts < sees.right)
        Roll(true);
    else if (firstTileEnds > sees.left)
        Roll(false);
}

// A row's first child holds a figure for each tile, and its other children are the tiles.
static void MoveFiguresAlong(Node& row) {
    Ref<Node> figures = row.Child(0);
    const int tiles = row.ChildCount() - 1;
    for (int i = 0; i < figures->ChildCount() && i < tiles; i++) {
        Ref<Node> figure = figures->Child(i), tile = row.Child(i + 1);
        Vec3 old = figure->LocalPosition();
        figure->SetLocalPosition({tile->LocalPosition().x, old.y, old.z});
    }
}

// Moves the tile that is farthest behind to the front, in all rows.
void ScrollingScript::Roll(bool toTheRight) {
    for (auto* tiles :
         {&layer.BackLayer, &layer.ThirdLayer, &layer.SecondLayer, &layer.FirstLayer, &layer.FrontLayer}) {
        if (tiles->Count() < 2) continue;
        Ref<Node> moved = tiles->front(), beside = tiles->back();
        if (!toTheRight) std::swap(moved, beside);
        const Vec3 at = moved->LocalPosition();
        const float tileWidth = value;
        moved->SetLocalPosition({beside->LocalPosition().x + (toTheRight ? tileWidth : -tileWidth), at.y, at.z});
        tiles->Remove(moved);
        tiles->insert(toTheRight ? tiles->end() : tiles->begin(), moved);
        MoveFiguresAlong(*moved->Parent());
    }
}

void ScrollingScript::DisableAreaTriggers() {
    if (!instance) return;
    for (auto& area : instance->layer.DetectLayerNumber)
        if (auto shape = area.node ? area.node->Get<Shape>() : Ref<Shape>()) shape->SetEnabled(false);
}
