// The data of the collection book. It lists groups of things that the player can hand in. Each complete group gives a
// bonus, and so does each complete category of groups.
#pragma once
#include "game/core/Game.h"

struct TierCollectionData {  // one group
    struct TierEquipmentItem {
        int collectionId = 0, equipmentId = 0, itemLevel = 0, upgradeLevel = 0, gender = 0, inventoryType = 0,
            displayType = 0;
        std::string equipmentName;
        bool isInserted = false;
    };
    int groupId = 0;
    List<int> optionTypes;
    List<float> optionValues;
    List<TierEquipmentItem> collectionItems;

    bool IsCompleteInserted() const;
};

class TierCollectionDataManager {
public:
    enum class CategoryType {
        Tier1 = 1,
        Tier2,
        Tier3,
        Tier4,
        Tier5,
        Tier6,
        Tier7,
        Tier8,
        Tier9,
        raidgrade,
        mythicgrade,
        Accessory,
        Companion,
        Beginner
    };
    struct Category {
        int groupCount = 0;  // how many full groups complete the category
        List<int> optionTypes;
        List<float> optionValues;
        List<TierCollectionData> groups;
    };
    static TierCollectionDataManager& Instance();

    Dict<int, Category> categories;  // by CategoryType; listed in the server's order

    void DataClear() { categories.Clear(); }
    void Read(const JSONNode& answer);  // reads a list of categories and adds them to those that are known
    bool IsCompleteInserted(CategoryType type) const;
    float GetOptionMainValue(CategoryType type) const { return categories[int(type)].optionValues[0]; }
    static std::string GetOptionTypeString(int type);  // the name of a bonus; "" for types without a name
};
