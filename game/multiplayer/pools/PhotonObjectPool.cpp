#include "game/multiplayer/pools/PhotonObjectPool.h"

static bool IsPlayer(const std::string& pattern) { return pattern.find("Player") != pattern.npos; }

// Ignores the rotation, as characters never turn.
Ref<Node> PhotonObjectPool::Instantiate(const std::string& pattern, Vec3 position, Quat, const Values&) {
    // Forgets the objects that were destroyed with their scene.
    std::erase_if(all, [](auto& one) { return !one.node; });
    auto found = std::find_if(all.begin(), all.end(), [&](auto& one) { return one.free && one.pattern == pattern; });
    if (found == all.end()) {
        Ref<Node> made = RoomClient::Game().make(pattern);
        if (!made) return {};
        found = all.insert(all.end(), {pattern, made, made->LocalScale()});
    }
    found->free = false;
    Ref<Node> node = found->node;
    node->SetActive(false);
    node->name = IsPlayer(pattern) ? "Other" + pattern : pattern;
    node->SetPosition(position);
    return node;
}

void PhotonObjectPool::Destroy(Ref<Node> node) {
    auto found = std::find_if(all.begin(), all.end(), [&](auto& one) { return one.node == node; });
    if (found == all.end() || !IsPlayer(found->pattern)) return node->Destroy();
    node->SetActive(false);
    node->name = found->pattern;
    node->SetLocalScale(found->scale);
    found->free = true;
}
