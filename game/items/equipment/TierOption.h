// The option lines of weapons and armour, which the server rolls, and the sums of those on the worn pieces.
#pragma once
#include "game/core/records/ItemRecords.h"

class TierOptionDataHandler {
public:
    static TierOptionDataHandler& Instance();

    Shared<TierOption> GetOption(int inventoryType, int inventoryId) const;  // null if the piece has no lines
    void AddItem(int inventoryType, int inventoryId, int addOptionCount);
    void AddOption(int inventoryType, int inventoryId, const TierOption::Line& line);
    void Read(const JSONNode& equipmentOptions);  // reads the part "Equipment_Options" of an answer
    void Clear() {
        options.clear();
        activeOption.clear();
    }
    void WeaponClear() { options.erase(1); }
    void ArmorClear();

    // The sum of all options of this kind and type on the worn pieces.
    float GetActiveOption(TierOptionType optionKind, int optionType) const;
    void EquipItem(int inventoryType, int inventoryId) { AddToSums(inventoryType, inventoryId, 1); }
    void UnEquipItem(int inventoryType, int inventoryId) { AddToSums(inventoryType, inventoryId, -1); }
    void LoadActiveOption();
    void ClearActiveOption() { activeOption.clear(); }
    std::string ToString() const;  // all option lines and sums, as a text for the log

private:
    void AddToSums(int inventoryType, int inventoryId, float sign);
    std::map<int, std::map<int, Shared<TierOption>>> options;
    std::map<std::pair<TierOptionType, int>, float> activeOption;
};
