// A product as a shop shows it.
#pragma once
#include <string>

struct ItemMallData {
    int itemType = -1;
    std::string slotTitle1, slotTitle2, slotIconName, slotIconBackgroundName, slotCurrencyIcon, slotCurrencyLabel,
        slotDescription;
    bool isBestValue = false, buyPossible = true;
    int slotId = 0, price = 0, moneyType = 0;
    // Purchases left, and allowed; -1: no limit. In the raid's shop, curRemainCount holds the purchases made.
    int curRemainCount = 0, maxRemainCount = 0;
    std::string IAP_ID;  // the product's id in the phone's store; "": not sold for money
};
