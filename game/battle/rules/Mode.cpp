#include "game/battle/rules/Mode.h"

using GameInformation::ForestType;

static auto& Modes() {
    static std::deque<Mode> all;
    return all;
}
const std::deque<Mode>& Mode::All() { return Modes(); }

static Mode* Find(std::string_view scene, ForestType type) {
    for (auto& mode : Modes()) {
        const bool hasOwnScene = *mode.scene;
        const bool fits = scene.empty() ? !hasOwnScene && mode.type == type : mode.scene == scene;
        if (fits) return &mode;
    }
    return nullptr;
}

static const Mode* cachedMode = nullptr;

bool Mode::Add(Mode mode) {
    cachedMode = nullptr;
    if (Mode* before = Find(mode.scene, mode.type))
        *before = mode;
    else
        Modes().push_back(mode);
    return true;
}

const Mode& Mode::Now() {  // called hundreds of times a frame, so it keeps its last answer
    static std::string lastScene;
    static ForestType lastType;
    const std::string& scene = GameInformation::SceneName;
    ForestType type = GameInformation::forestType;
    if (cachedMode && scene == lastScene && type == lastType) return *cachedMode;
    const Mode* found = scene.empty() ? nullptr : Find(scene, {});
    if (!found) found = Find("", type == ForestType::NONE ? ForestType::FOREST : type);
    if (!found) Fail("_strForestType is Error!");
    lastScene = scene;
    lastType = type;
    cachedMode = found;
    return *found;
}
