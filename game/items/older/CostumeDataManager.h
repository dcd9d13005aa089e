// Which parts of the figure each costume's skin covers, as the content server lists them.
#pragma once
#include <array>

#include "game/core/Game.h"

struct tagCostumeData {
    int slotIndex = 0;    // the place on the figure
    std::string keyName;  // the part of the skin that is shown in this place
};

struct CostumeData {
    enum ECostumeType { SHIRTS, GLOVES, PANTS, BOOTS, WEAPON, HAIR, ETC, END };
    std::array<List<tagCostumeData>, END> parts;
};

class CostumeDataManager {
public:
    static CostumeDataManager& Instance();
    void Init();  // loads the list; does nothing after the first time
    const CostumeData& GetData(const std::string& name) const { return costumes[name]; }

private:
    Dict<std::string, CostumeData> costumes;
    bool isLoaded = false;
};
