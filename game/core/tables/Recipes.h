// What can be made from what: raid equipment, costumes, materials, and the shop that takes items for items.
#pragma once
#include "engine/data/Format.h"
#include "game/core/records/ItemRecords.h"

struct UpgradeRaidEquipInfo {
    int upgradeLevel = 0;
    float successPercent = 0;
    std::int64_t needGold = 0;
    std::string material1Name, material1Dec;
    int material1NeedCount = 0, material1EquipmentId = 0, material1InventoryType = 0;
    Dict<int, float> material1OptionDatas;
    std::string material2Name, material2Dec;
    int material2NeedCount = 0, material2EquipmentId = 0, material2InventoryType = 0;
    Dict<int, float> material2OptionDatas;
};

struct CreateRaidEquipInfo : UpgradeRaidEquipInfo {
    int pairId = 0, gender = 0;
    std::string resultEquipName, resultEquipDec;
    Dict<int, float> resultOptionDatas;
    int baseEquipmentLevel = 0, baseEquipmentId = 0, baseEquipmentCount = 0, baseInventoryType = 0, baseDisplayType = 0;
    EquipmentItem::EquipmentType equipType = EquipmentItem::EquipmentType::Weapon;
    ArmorItem::ItemType armorType = ArmorItem::ItemType::EMPTY;
};

struct ItemStatData {
    int upgradeLevel = 0;
    double stat1 = 0, stat2 = 0;
};

struct CostumeCombineResultData;
struct CostumeCombineData {
    enum class CostumeType { Clothes = 1, Aura, Follower };
    enum class CostumeOptionType {
        Damage = 1,
        Hp = 3,
        Mp,
        CritDmg,
        Gold,
        Exp,
        EndAttack = 11,
        Defense = 22,
        Stamina = 30
    };
    int combineId = 0, needCount = 0;
    List<int> possibleInputIdList;
    List<CostumeCombineResultData> outputList;
};
struct CostumeCombineResultData {
    int equipmentId = 0, grade = 0;
    std::string name;
    Dict<CostumeCombineData::CostumeOptionType, float> optionDic;
};

struct ExchangeLimitedShopData {
    DateTime startDate, endDate;
    List<CreateRaidEquipInfo> exchangeList;
};

// Recipes in categories. Those of one group make the same thing in different ways.
class ItemExchangeInfo {
public:
    struct ExchangeData {
        int equipmentId = 0;
        std::string equipmentName;
        int itemCount = 0;
    };
    struct ExchangePair {
        List<ExchangeData> needDatas, makeDatas;
        std::string coment;
        int grade = 0;
        float chance = 0;
    };

    Dict<int, Dict<int, ExchangePair>> exchangeDic;  // by category, then by exchange id
    Dict<int, List<int>> groupIdListInCategory, exchangeIdListInGroup;
    List<int> categories;

    // A recipe without a group (-1) gets one of its own.
    void AddNeedData(int category, int exchangeId, int equipmentId, std::string equipmentName, int itemCount,
                     int groupId);
    void AddMakeData(int category, int exchangeId, int equipmentId, std::string equipmentName, int itemCount,
                     int groupId);
    // The recipe must have been added before.
    void AddInfo(int category, int exchangeId, std::string coment, int grade, float chance);

    const ExchangePair& GetExchangePair(int category, int exchangeId) const {
        return exchangeDic[category][exchangeId];
    }
    const List<ExchangeData>& GetNeedData(int category, int exchangeId) const {
        return GetExchangePair(category, exchangeId).needDatas;
    }
    const List<ExchangeData>& GetMakeData(int category, int exchangeId) const {
        return GetExchangePair(category, exchangeId).makeDatas;
    }
    int GetCategory(int index) const { return categories[index]; }
    int GetExchangeCount(int category) const {
        return groupIdListInCategory.Contains(category) ? groupIdListInCategory[category].Count() : 0;
    }
    const List<int>& GetExchangeIds(int category, int index) const {
        return exchangeIdListInGroup[groupIdListInCategory[category][index]];
    }

private:
    ExchangePair& Register(int category, int exchangeId, int groupId);
};

// How much of a gauge is filled by taking an item apart, in percent, and which item a full gauge gives.
class ItemExtractionInfo {
public:
    Dict<int, Dict<int, float>> datas;  // by level, then grade
    List<std::string> resultItemNames;  // for weapons, for armour

    void AddValue(int itemLevel, int itemGrade, float value);
    float GetValue(int itemLevel, int itemGrade) const;
    void SetResultItemName(std::string weaponTypeResult, std::string armorTypeResult);
    const std::string& GetResultItemName(int equipmentType) const { return resultItemNames[equipmentType != 1]; }
};

namespace GameDictionary {

inline List<CreateRaidEquipInfo> createRaidEquipDatas;
// By equipment id; entry n is the step from level n to the next.
inline Dict<int, List<UpgradeRaidEquipInfo>> upgradeRaidEquipDatas;
inline Dict<int, List<ItemStatData>> raidUpgradeDatas;
inline Dict<CostumeCombineData::CostumeType, List<CostumeCombineData>> costumeCombineDatas;
inline std::optional<ExchangeLimitedShopData> exchangeLimitedShopData;
inline ItemExchangeInfo materialProcessingInfo, extractionItemChangeInfo;
inline ItemExtractionInfo itemExtraction;

}  // namespace GameDictionary
