// Extra lines of a weapon or armour piece, rolled by the server.
#pragma once
#include "game/core/Game.h"

enum class TierOptionType { EMPTY, WEAPON, ARMOR, COMMON, SIZE };

struct TierOption {
    struct Line {
        int index = 0;  // its place on the piece, from 1
        int level = 0;
        float value = 0;  // a share: 0.05 is 5 %
        int type = 0;
        std::string optionName;  // a key for the texts; no two lines of a piece share one
        TierOptionType kind = TierOptionType::EMPTY;
    };
    int inventoryType = 0;  // 1 weapon, 2 shirt, 3 trousers, 4 gauntlet, 5 shoes
    int inventoryId = 0;    // the piece's `itemID`
    int addOptionCount = 0;
    List<Line> lines;
};
