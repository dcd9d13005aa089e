// Questions before a purchase: one for products that cost money, one for materials, which are sold in packs of thirty.
#pragma once
#include "game/core/records/IAPInformation.h"
#include "game/core/records/ItemMallData.h"
#include "game/items/BenchScreen.h"

class ItemSlot;

class ShopNoticeScreen : public BenchScreen {
public:
    Ref<Text> m_TitleName, redExplanation, itemExplanation, notice, purchaseButtonText;
    Ref<Image> itemIcon;
    List<Ref<ItemSlot>> contents;  // what is in it

    static void Offer(const SHOP::ShopItem& product);

    void OnPurchaseButtonClick();
    void OnClouseButtonClic() { OnBackButtonClick(); }
    void OnBack() override;

private:
    void ShowProduct(const SHOP::ShopItem& item);
    void ShowContents(const SHOP::ShopItem& item);
    Task Buy(std::string product);
    std::string product;
};

class ShopNoticeExcludeDescriptionScreen : public BenchScreen {
public:
    static constexpr int each = 30;  // how many materials are in a pack, which comes by mail
    Ref<Text> m_TitleName, RedExplanation, ItemExplanation, PurchaseButtonText, PurchaseCountText;
    Ref<Image> ItemIcon;

    static void Offer(const ItemMallData& product);
    void OnClickAddItem();
    void OnClickMinusItem();
    void OnPurchaseButtonClick();
    void OnCloseButtonClick() { OnBackButtonClick(); }
    void Redraw() override;

private:
    Task Buy();
    ItemMallData product;
    int count = 1;
};
