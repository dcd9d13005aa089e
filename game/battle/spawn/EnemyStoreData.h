// What is kept of a monster while the connection is lost, and how it comes back as it was.
#pragma once
#include "engine/core/Value.h"
#include "game/core/Game.h"

struct EnemyStoreData {
    std::string originalName, layerName;
    Vec3 at;  // on its tile, or in its area
    std::vector<Value> data;

    static void SaveAll();     // as the connection is lost
    static void RestoreAll();  // once the player stands in the room again: who leads now makes them

    static EnemyStoreData Of(Ref<Node> monster);
    Ref<Node> Restore() const;  // none if it cannot be made
};
