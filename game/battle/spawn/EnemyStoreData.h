// A monster's state. It is kept while the connection is lost, so that the monster can be made again as it was.
#pragma once
#include "engine/core/Value.h"
#include "game/core/Game.h"

struct EnemyStoreData {
    std::string originalName, layerName;
    Vec3 at;  // place on its tile, or in its area
    std::vector<Value> data;
    bool hasRevived = false;  // the boss Malika has risen once already

    static EnemyStoreData Of(Ref<Node> monster);
    Ref<Node> Restore() const;  // makes the monster again; null if that fails
    // called in the room master's game, once the player's character is back
    static void RestoreAll(const List<EnemyStoreData>& savedMonsters);
};
