// The stamina that each map costs, and what its stages can give. Kept while the world map is open, so that the server
// is asked only once.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

struct DropPreview {  // an item that a stage can give
    int inventoryType = 0;
    std::string name, description;
    int grade = 0, requiredLevel = 0, equipmentLevel = 0;
};

class WorldMapDropPreviewManager {
public:
    static WorldMapDropPreviewManager& Instance();
    static void Release() { Instance().maps.Clear(); }  // called when the world map closes

    // Maps count from 1.
    void SetData(int MapNumber, const JSONNode& previewData);
    void TutorialSetData();  // what the tutorial's first stage gives
    bool Has(int MapNumber) const { return maps.Contains(MapNumber); }
    int GetRequireStamina() const;  // of the chosen stage's map; -1 if it is not known
    std::string GetMapDescription(int MapNumber) const { return maps.Get(MapNumber).description; }
    List<DropPreview> GetRewards(int stageIndex) const;  // stageIndex: from 0, over all maps

private:
    struct Map {
        std::string description;
        int stamina = -1;
        List<List<DropPreview>> stages;
    };
    Dict<int, Map> maps;
};
