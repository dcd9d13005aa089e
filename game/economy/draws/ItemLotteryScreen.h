// Draws for gold, diamonds, tickets or what bosses leave: a row for each kind, with one and with many at once.
#pragma once
#include "game/core/records/ItemLotteryData.h"
#include "game/items/ListScreen.h"

class ItemLotteryScreen : public ListScreen {
public:
    Ref<Text> ticketText, leftText;  // the latter: of the draws that are limited by days

    void OninformationButtonClick();  // what is how likely
    void Redraw() override;

private:
    void OnPurchaseLotteryButton(int entry, const LotteryPriceData& option);
    Task PurchasingLottery(int entry, LotteryPriceData option, bool useTicket);
};

class GachaPercentageScreen : public ListScreen {  // each kind of draw on its tab, by grades
public:
    void Redraw() override;

private:
    int shown = -1;
};
