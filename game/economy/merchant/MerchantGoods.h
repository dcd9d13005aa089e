// What the merchant in the village has to sell.
#pragma once
#include "game/core/records/ItemRecords.h"

struct MerchantGoods {
    enum class NPCMerchantShopMainButtonState { Consumables, Companion, Materials };
    struct merchantShopInfo {
        Item item;
    };
    static inline NPCMerchantShopMainButtonState merchantShopMainButtonState =
        NPCMerchantShopMainButtonState::Consumables;
    static inline List<merchantShopInfo> merchantList = List<merchantShopInfo>(20);
    static inline int merchantItemCount = 0;                // of them that are shown
    static inline bool m_bIsComplete_MerchantData = false;  // set by their answer
};
