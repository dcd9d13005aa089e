// Makes a new object from a template, named with the place it comes from.
#pragma once
#include "game/core/runtime/Singleton.h"

class PrefabManager : public Singleton<PrefabManager> {
public:
    enum class EPrefabKinds { QTD, ZRP, WNF, XBV, BUNDLE, END };  // the first four lie in the game itself
    // Of `BUNDLE` there are "ChaosGate" and "Friend", none of others. Fails if there is no template of that name.
    Ref<Node> GetPrefab(const std::string& name, EPrefabKinds kind, const std::string& bundleKinds);
};
