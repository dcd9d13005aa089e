// Makes a new object from a template.
#pragma once
#include "game/core/runtime/Singleton.h"

class PrefabManager : public Singleton<PrefabManager> {
public:
    // The first four kinds are parts of the game itself, not of a bundle.
    enum class EPrefabKinds { QTD, ZRP, WNF, XBV, BUNDLE, END };
    // `bundleKinds` counts only for `BUNDLE`: "ChaosGate" or "Friend", null for others. Fails if there is no template
    // of that name.
    Ref<Node> GetPrefab(const std::string& name, EPrefabKinds kind, const std::string& bundleKinds);
};
