#include "game/multiplayer/pools/PhotonObjectPool.h"

static bool IsPlayer(const std::string& pattern) { return pattern.find("Player") != pattern.npos; }

// Ignores the rotation, as characters never turn.
Ref<Node> PhotonObjectPool::Instantiate(const std::string& pattern, Vec3 position, Quat, const Values&) {
    // Forgets the objects that were destroyed with their scene.
    std::erase_if(all, [](auto& object) { return !object.node; });
    auto pooled = std::ranges::find_if(all, [&](auto& object) { return object.free && object.pattern == pattern; });
    if (pooled == all.end()) {
        Ref<Node> newObject = RoomClient::Game().make(pattern);
        if (!newObject) return {};
        pooled = all.insert(all.end(), {pattern, newObject, newObject->LocalScale()});
    }
    pooled->free = false;
    Ref<Node> node = pooled->node;
    node->SetActive(false);
    node->name = IsPlayer(pattern) ? "Other" + pattern : pattern;
    node->SetPosition(position);
    return node;
}

void PhotonObjectPool::Destroy(Ref<Node> node) {
    auto found = std::ranges::find(all, node, &PooledObject::node);
    const bool isKept = found != all.end() && IsPlayer(found->pattern);  // monsters are not reused
    if (!isKept) return node->Destroy();
    node->SetActive(false);
    node->name = found->pattern;
    node->SetLocalScale(found->scale);
    found->free = true;
}
