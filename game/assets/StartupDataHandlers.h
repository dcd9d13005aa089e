// Readers for tables that are loaded while the game starts. The features that own the tables add them.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

struct StartupDataHandlers {
    // Called with the server's answer that holds the initial data. Each function reads the tables of its feature, such
    // as the gemstones.
    static inline std::vector<std::function<void(const JSONNode& answer)>> onInitialDataLoaded;
    // `text` is the file "static_Game.txt"
    static inline std::vector<std::function<void(const std::string& text)>> onStaticGameDataLoaded;
    static inline std::function<void(const std::string& json)> onProductionSkillsLoaded;
};
