// A product as a shop shows it.
#pragma once
#include <string>

struct ItemMallData {
    int itemType = -1;
    std::string slotTitle1, slotTitle2, slotIconName, slotIconBackgroundName, slotCurrencyIcon, slotCurrencyLabel,
        slotDescription;
    bool isBestValue = false, buyPossible = true;
    int slotId = 0, price = 0, moneyType = 0;
    int curRemainCount = 0, maxRemainCount = 0;  // the raid market counts what was bought; -1: no limit
    std::string IAP_ID;                          // of what is sold for money
};
