#include "game/battle/rules/Mode.h"

#include <deque>

using GameInformation::ForestType;

static auto& All() {
    static std::deque<Mode> all;
    return all;
}

static Mode* Find(std::string_view scene, ForestType type) {
    for (auto& mode : All())
        if (scene.empty() ? mode.type == type && !*mode.scene : mode.scene == scene) return &mode;
    return nullptr;
}

bool Mode::Add(Mode mode) {
    if (Mode* before = Find(mode.scene, mode.type))
        *before = mode;
    else
        All().push_back(mode);
    return true;
}

const Mode& Mode::Now() {
    const std::string& scene = GameInformation::SceneName;
    if (!scene.empty())
        if (const Mode* found = Find(scene, {})) return *found;
    ForestType type = GameInformation::forestType;
    if (const Mode* found = Find("", type == ForestType::NONE ? ForestType::FOREST : type)) return *found;
    Fail("_strForestType is Error!");
}
