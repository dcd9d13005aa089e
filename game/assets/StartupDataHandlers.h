// Readers for tables that are loaded while the game starts. The features that own the tables add them.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

struct StartupDataHandlers {
    static inline std::vector<std::function<void(const JSONNode& answer)>> onInitialDataLoaded;  // gemstones and others
    static inline std::vector<std::function<void(const std::string& text)>>
        onStaticGameDataLoaded;  // "static_Game.txt"
    static inline std::function<void(const std::string& json)> onProductionSkillsLoaded;
};
