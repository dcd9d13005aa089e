// Prices of materials that a screen offers when the player lacks them, and what each day of attendance gives.
#pragma once
#include "game/core/Game.h"

class BuyItemInfo {
public:
    struct DiscountData {
        int minCount = 0;  // the discount holds from this purchase count on
        float discount = 0;
    };
    struct BuyItemGroupData {
        int prodId = 0, currencyType = 0, price = 0, eventId = 0, discountType = 0;
    };

    Dict<int, List<DiscountData>> discountData;  // by discount type, the largest minCount first
    Dict<int, BuyItemGroupData> buyItemData;     // by product id

    void AddBuyItemData(BuyItemGroupData product);  // ignores a product that is there already
    void AddDiscountData(int discountType, DiscountData tier);
    void SortDiscountData();
    float GetDiscount(int discountType, int count) const;
    int ProductOf(std::string_view material) const;  // 0: it is not sold
    int GetPrice(int prodId) const { return buyItemData[prodId].price; }
    int GetDiscountType(int prodId) const { return buyItemData[prodId].discountType; }
};

struct DictionaryAttendanceComp {
    int Reward_Type = 0, Equipment_ID = 0, StarGrade_ID = 0, Quantity = 0;
};

namespace GameDictionary {

inline BuyItemInfo buyItemInfo;
inline List<DictionaryAttendanceComp> attendanceCompInfoList;  // one for each day

}  // namespace GameDictionary
