// What players sell each other.
#pragma once
#include "game/net/ServerFunction.h"

class TradeSlot;

struct Market_Instance : ServerArea {
    virtual Task Add_Item(int item_inventory_ID, std::string gold_price, std::string dia_price, int duration_type,
                          int market_type, int inventoryType, int Count) = 0;
    virtual Task Buy_Item(int marketID, int currency, int Count) = 0;
    virtual Task Edit_Price(int marketID, int currencyType, int newAmount, int slotIndex) = 0;
    virtual Task Item_List(int inventory_type, int market_id,
                           std::function<void(const std::map<std::string, List<std::string>>&)> action) = 0;
    virtual Task Item_View(Ref<TradeSlot> tradeSlot, bool isBuyView) = 0;
};
