// Rewards for money spent, for diamonds spent and for new levels. Each of the three has a list of steps, and a list
// with the rewards of each step.
#pragma once
#include "game/core/records/ItemRecords.h"

struct RewardListCheck {
    // need_Point: the money, diamonds or level that the step takes. RewardCheck: not 0 once its rewards were received.
    int need_Point = 0, RewardCheck = 0;
};
// The rewards of one step: entry n of each list describes reward n.
struct ItemData {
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
