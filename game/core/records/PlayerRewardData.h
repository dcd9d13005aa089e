// Rewards for money spent, for diamonds spent and for new levels. Each list has steps, each step its rewards.
#pragma once
#include "game/core/records/ItemRecords.h"

struct RewardListCheck {
    int need_Point = 0, RewardCheck = 0;  // the money, diamonds or level that it takes; not 0: received
};
struct ItemData {  // the rewards of one step, one entry each in every list
    List<int> itemID, itemType, starGrade;
    List<std::int64_t> itemAmount;
    List<std::string> itemName, itemDescription;
};
using GemRewardListCheck = RewardListCheck;
using LevelUPItemRewardListCheck = RewardListCheck;
using GemItemData = ItemData;
using LevelUPItemData = ItemData;

struct PlayerRewardData {
    int retCode = 0, rewardTotalCheck = 0, totalPrice = 0, point = 0, level = 0;
    bool isInit = false;
    int firstRewardCheck = 0, firstChargeFlag = 0, usedGem = 0;
    List<RewardListCheck> rewardListCheck;
    List<GemRewardListCheck> gemrewardListCheck;
    List<LevelUPItemRewardListCheck> levelListCheck;
    List<Shared<EquipmentItem>> firstItem;  // rewards for the first purchase
    List<ItemData> itemData;
    List<GemItemData> gemItemData;
    List<LevelUPItemData> levelItemData;
};

namespace GameInformation {
inline PlayerRewardData rewardData;
}
