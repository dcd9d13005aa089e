// The merchant in the village: potions and materials for gold, at most 25 at once.
#pragma once
#include "game/core/records/ItemRecords.h"
#include "game/items/ListScreen.h"

class MerchantScreen : public ListScreen {
public:
    enum Tab { Potions, Materials };
    Ref<Text> goldLabel;  // hidden if a panel below shows the gold already
    void OnConsumablesClick() { Choose(Potions); }
    void OnMaterialsClick() { Choose(Materials); }
    void Show() override;
    void Redraw() override;
    void OnBack() override;

protected:
    TaskOf<bool> Load(int tab) override;
};

class MerchantPurchaseScreen : public BenchScreen {
public:
    static constexpr int most = 25;
    Ref<Text> titleText, itemQuantity, itemTotalPrice, maxText;
    Ref<Button> minusQuantity;
    Ref<Image> itemCurrentImage;

    static void Offer(const Item& item, bool isPotion);
    static std::int64_t PriceOf(const Item& item, int count);  // with the discount of the skill for regular customers
    void onAddClick() { SetQuantity(quantityValue + 1); }
    void onMinusClick() { SetQuantity(quantityValue - 1); }
    void OnMaxButtonClick();
    void onOkayClick();
    void onCancelClick() { OnBackButtonClick(); }
    void Redraw() override;

private:
    void SetQuantity(int quantity);
    std::string WhyNotBuyable(int quantity) const;  // returns "" if it can be bought
    Task Buy();
    Item item;
    bool isPotion = true;
    int quantityValue = 1;
};
