#include "game/battle/rules/Pool.h"

#include "engine/template/Templates.h"

// Templates tried for "Huay ChivoForest": "AnyHuay ChivoForest", "AnyChivoForest", "AnyForest".
static Ref<Node> FindGeneralTemplate(const std::string& name) {
    for (std::size_t at = 0; at < name.size(); at++)
        if (std::isupper(static_cast<unsigned char>(name[at])))
            if (Ref<Node> found = Templates::Find("Any" + name.substr(at))) return found;
    return {};
}

Ref<Node> CopyTemplate(const std::string& name) {
    Ref<Node> pattern = Templates::Find(name);
    if (!pattern) pattern = FindGeneralTemplate(name);
    if (!pattern) return {};
    bool on = pattern->IsActiveIgnoringParents();
    pattern->SetActive(false);  // so the copy's components do not start before the caller has set it up
    Ref<Node> made = pattern->Copy();
    pattern->SetActive(on);
    made->name = name + "(Clone)";
    return made;
}

namespace {
struct PooledObjects {
    List<Ref<Node>> all;
    Vec3 turn, scale;  // rotation and scale that the object was made with
};
}  // namespace

static PooledObjects& PoolOf(const std::string& name) {
    static auto& pools = *new std::unordered_map<std::string, PooledObjects>;
    return pools[name];
}
static void ForgetDestroyed(PooledObjects& kept) {  // objects can be destroyed with their scene or their parent
    std::erase_if(kept.all, [](auto& node) { return !node; });
}

Ref<Node> Pool::Keep(const std::string& name) {
    Ref<Node> made = CopyTemplate(name);
    if (!made) Fail("there is no object " + name);
    PooledObjects& kept = PoolOf(name);
    ForgetDestroyed(kept);
    kept.turn = made->LocalRotation();
    kept.scale = made->LocalScale();
    kept.all.Add(made);
    return made;
}

Ref<Node> Pool::Take(const std::string& name, int maxCopies) {
    PooledObjects& kept = PoolOf(name);
    auto found = std::find_if(kept.all.begin(), kept.all.end(), [](auto& node) { return !node || !node->Active(); });
    if (found == kept.all.end()) {
        const bool isLimitReached = maxCopies > 0 && kept.all.Count() >= maxCopies;
        return isLimitReached ? Ref<Node>() : Keep(name);
    }
    const bool isDestroyed = !*found;
    if (isDestroyed) {
        ForgetDestroyed(kept);
        return Take(name, maxCopies);
    }
    constexpr bool keepsPlace = false;
    Ref<Node> node = *found;
    node->SetActive(false);  // it may only be hidden by its parent
    node->SetParent({}, keepsPlace);
    node->SetLocalRotation(kept.turn);
    node->SetLocalScale(kept.scale);
    return node;
}
