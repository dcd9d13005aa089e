// Makes a new object from a template.
#pragma once
#include "game/core/runtime/Singleton.h"

class PrefabManager : public Singleton<PrefabManager> {
public:
    // The first four kinds are parts of the game itself, not of a bundle.
    enum class EPrefabKinds { QTD, ZRP, WNF, XBV, BUNDLE, END };
    // Returns a copy of the template, and throws if there is none of that name. For the kind `BUNDLE`, `bundleKinds`
    // must be "ChaosGate" or "Friend", or null is returned.
    Ref<Node> GetPrefab(const std::string& name, EPrefabKinds kind, const std::string& bundleKinds);
};
