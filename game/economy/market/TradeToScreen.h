// The panel that puts something on the market. The player chooses it in the bag beside this panel, then sets a price
// and a duration.
#pragma once
#include "game/items/BenchScreen.h"
#include "game/ui/Keypad.h"

class ItemSlot;

class TradeToScreen : public BenchScreen {
public:
    static constexpr int freeListingsPerDay = 3;
    static constexpr std::int64_t maxPrice = 9'999'999'999'999'999;
    Ref<Text> itemName, itemStats, itemPriceGold, itemPriceTotal, tradeFeePriceGold, tradeCountText;
    Ref<ItemSlot> tradeSlot;
    Ref<Node> startObject, selectedObject;
    Ref<Image> startTradeButton;
    List<Ref<Button>> durations;
    Ref<Keypad> keypad;

    void OnTradeSlotClick();  // takes the chosen thing back
    void ShowPriceInputCalc();
    void OnDuration(int type);
    void OnStartTradeButtonClick();
    void OnCreated() override;
    void Redraw() override;
    void OnBack() override;
    void Clear();  // called once the thing is listed
    void Choose(const Thing& thing, int count);

    bool Take(const Thing& thing) override;
    BagItemMark BagItemMarkFor(const Thing& thing) const override;
    bool IsUnusable(const Thing& thing) const override;
    int Tabs() const override;

private:
    std::int64_t Total() const;  // the price for all of them; 0 if it would be above `maxPrice`
    Thing chosen;
    int count = 1, duration = 5;  // `duration`: 1 to 5, as requests number it
    std::int64_t price = 0;       // the price of a single one
};

class TradeConfirmationScreen : public BenchScreen {
public:
    Ref<Text> itemName, itemPriceGold, itemDuration;
    Ref<ItemSlot> tradeSlot;
    static void Open(const Thing& thing, int count, std::int64_t gold, int duration);
    void OnStartTradingClick();
    void OnCancelTradingClick() { OnBackButtonClick(); }
    void Redraw() override;

private:
    Task Market_AddItem();
    Thing thing;
    int count = 1, duration = 1;
    std::int64_t gold = 0;
};
