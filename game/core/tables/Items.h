// Every item there is, and what the smith needs to work on one.
#pragma once
#include "game/core/Game.h"

struct DictionaryEquipmentInfo {
    int Equipment_ID = 0;
    std::string Equipment_Name;
    int Inventory_Type_ID = 0, Sell_Price = 0, Character_ID = 0, Equipment_Type_ID = 0, Required_Level = 0;
};

struct EquipmentSmeltingMaterial {
    int equipmentID = 0;
    std::string equipmentName;
    int count = 0, backgroundColor = 0, itemSlotPosition = 0;
    // The upgrade count, the grade or the band of levels at which this material is needed, depending on what the smith
    // does.
    int upgradeTime = 0;
    std::string ToString() const;
};

struct EquipmentReforge {
    int euqipmentType = 0, day = 0;
    float multiplier = 0;
};

enum class eOptionProcess { Option_Change, Option_Unlock, Option_Reroll, Option_LevelUp, Size };

struct OptionMaterial {
    int materialID = 0;
    std::string materialName;
    int materialNeedCount = 0, optionProcess = 0;
    ::eOptionProcess eOptionProcess = ::eOptionProcess::Option_Change;  // optionProcess as an enum
    int optionTime = 0;
};

namespace GameDictionary {

inline List<DictionaryEquipmentInfo> equipmentInfoList;
const DictionaryEquipmentInfo* FindEquipment(int Equipment_ID);  // null if there is no such item
const DictionaryEquipmentInfo* FindEquipment(std::string_view name);
inline Dict<std::string, int> noTradeList;  // ids of items that cannot be traded, by name

// The materials that the smith needs, by the type of equipment, then by what he does with it (upgradeType).
inline Dict<int, Dict<int, List<EquipmentSmeltingMaterial>>> equipmentSmeltingMaterialDic;
List<EquipmentSmeltingMaterial> GetEquipmentSmeltingMaterial(int equipmentType, int upgradeType, int upgradeTime,
                                                             int itemSlotPosition);
inline List<EquipmentReforge> equipmentReforgeList;
inline List<OptionMaterial> optionMaterialList;
inline int optionMaxLevel = 0;

}  // namespace GameDictionary
