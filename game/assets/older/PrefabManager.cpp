#include "game/assets/older/PrefabManager.h"

#include "engine/template/Templates.h"

FIELDS(PrefabManager, SingletonParent)

Ref<Node> PrefabManager::GetPrefab(const std::string& name, EPrefabKinds kind, const std::string& bundleKinds) {
    if (kind == EPrefabKinds::BUNDLE && bundleKinds != "ChaosGate" && bundleKinds != "Friend") return {};
    Ref<Node> pattern = Templates::Find(name);
    if (!pattern) Fail("there is no object \"" + name + "\"");
    return pattern->Copy();
}
