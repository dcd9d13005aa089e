// What the merchant in the village sells.
#pragma once
#include "game/core/records/ItemRecords.h"

struct MerchantGoods {
    enum NPCMerchantShopMainButtonState { Consumables, Companion, Materials };
    struct merchantShopInfo {
        Item item;
    };
    static inline std::map<int, List<merchantShopInfo>> goods;  // by `NPCMerchantShopMainButtonState`
};
