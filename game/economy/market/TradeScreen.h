// The market: what players sell, by kind, and the panels for buying it and for changing the price of an own offer.
#pragma once
#include "game/economy/market/Market.h"
#include "game/items/ListScreen.h"
#include "game/ui/Keypad.h"

class ItemSlot;

class TradeScreen : public ListScreen {
public:
    enum Tab { All, Weapons, Shirts, Gauntlets, Pants, Shoes, Accessories, Companions, Items, Fragments };
    Ref<Text> isShowMyItemsLabel;
    void Choose(int tab);  // the first tab shows everything
    void OnShowMyItems();
    void OnRegisterButtonClick();
    void OnResetTradeItem() { StartTask(Reload()); }  // called after a sale or a new price
    void Show() override;
    void Redraw() override;
    // Updates `listing` from the loaded list, because a part of its stack may have been sold since.
    void Follow(MarketListing& listing) const;
    static std::string AbbreviatedPrice(std::int64_t gold);  // 12999 is "12 K": cut, not rounded

protected:
    TaskOf<bool> Load(int tab) override;

private:
    void ShowListing(ListRow& row, const MarketListing& listing);
    Task ShowDetails(MarketListing listing);
    Task OfferToBuy(MarketListing listing);
    TaskOf<Thing> LoadThing(int listing);  // returns an empty `Thing` if the offer is gone
    Task CountDown();
    void OnSold();  // something of the player's
    List<MarketListing> listings;
    bool isShowMyItems = false;
    double loadedAt = 0;
};

class TradeConfirmPurchaseScreen : public BenchScreen {
public:
    Ref<Text> itemName, itemStats, itemPriceGold, ItemCount;
    Ref<ItemSlot> tradeSlotPurchase;
    Ref<Node> countButtons;
    Ref<Button> minusButton, addButton, buyGoldButton, buyDiamondButton;
    Ref<Keypad> keypad;
    static void Open(const MarketListing& listing, const Thing& thing);
    void AddButton() { SetCount(count + 1); }
    void MinusButton() { SetCount(count - 1); }
    void onImageClick();
    void OnBuyGoldButtonClick() { Buy(Market_Instance::Gold); }
    void OnBuyDiamondButtonClick() { Buy(Market_Instance::Diamonds); }
    void Redraw() override;

private:
    void SetCount(int newCount);
    void Buy(Market_Instance::Currency currency);
    Task BuyItem(Market_Instance::Currency currency);
    std::string PriceText() const;
    std::string StrengthText() const;
    MarketListing listing;
    Thing thing;
    int count = 1;
};

class TradeSuccessScreen : public ActiveScreen {  // tells that something was bought or listed
public:
    Ref<Text> itemName;
    Ref<ItemSlot> tradeSlotPurchase;
    static void Open(const char* panel, const Thing& thing, const std::string& name);
    void OnOkayButtonClick();
};

class TradePriceChangeScreen : public BenchScreen {
public:
    Ref<Text> currentPriceValueLabel, itemPriceValueLabel, itemPriceTotal;
    Ref<Image> confirmButton;
    Ref<ItemSlot> itemSlot;
    Ref<Keypad> keypad;
    static void Open(const MarketListing& listing);
    void ShowPriceInputCalc();
    void OnConfirmButtonClick();
    void Redraw() override;

private:
    Task CheckEditPrice();
    std::int64_t Total() const { return newAmount * listing.count; }
    MarketListing listing;
    std::int64_t newAmount = 0;  // the new price of a single one
};
