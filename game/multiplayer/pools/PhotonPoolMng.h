// Knows the other players' characters and companions by their owners' names, and hides them if the settings say so.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

class PhotonPoolMng {
public:
    static bool Lobby();      // whether this is the village or the mine: only there players are hidden
    static void HideReSet();  // applies the setting; a hidden player leaves a silhouette

    static void Add(const std::string& owner, NetworkView& view, bool isPlayer);
    static void Remove(int viewId);
    static void Clear() { pool.clear(); }

private:
    struct ShownObject {
        int view;
        Ref<Node> object, silhouette;
        Ref<SkeletonAnimation> figure;
    };
    static void Apply(ShownObject& seen);
    static inline std::map<std::string, std::vector<ShownObject>> pool;
};
