// Extra lines of weapons and armour, rolled by the server, and what those of the worn pieces add up to.
#pragma once
#include <map>

#include "engine/core/Shared.h"
#include "game/core/Game.h"

namespace engine {
class JSONNode;
}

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

    void AddOption(const Line& line);  // or replaces the one of that name
};

class TierOptionDataHandler {
public:
    static TierOptionDataHandler& Instance();

    Shared<TierOption> GetOption(int inventoryType, int inventoryId) const;  // none if there is none
    void AddItem(int inventoryType, int inventoryId, int addOptionCount);
    void AddOption(int inventoryType, int inventoryId, const TierOption::Line& line);
    void Read(const JSONNode& equipmentOptions);  // as every answer carries them that changes some
    void Clear() { options.clear(), activeOption.clear(); }
    void WeaponClear() { options.erase(1); }
    void ArmorClear();

    // Sums over the worn pieces, by kind and type.
    float GetActiveOption(TierOptionType optionKind, int optionType) const;
    void EquipItem(int inventoryType, int inventoryId) { Count(inventoryType, inventoryId, 1); }
    void UnEquipItem(int inventoryType, int inventoryId) { Count(inventoryType, inventoryId, -1); }
    void LoadActiveOption();
    void ClearActiveOption() { activeOption.clear(); }

private:
    void Count(int inventoryType, int inventoryId, float sign);
    std::map<int, std::map<int, Shared<TierOption>>> options;
    std::map<std::pair<TierOptionType, int>, float> activeOption;
};
