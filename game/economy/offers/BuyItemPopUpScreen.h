// Offers a missing material for diamonds, without leaving the panel that needs it.
#pragma once
#include "game/items/BenchScreen.h"
#include "game/items/buying/Need.h"

class ItemSlot;

class BuyItemPopUpScreen : public BenchScreen {
public:
    Ref<ItemSlot> buyItemSlot;
    Ref<Text> content;

    static void Offer(const Need& need, std::function<void()> onSuccess);
    void OnClickBuyButton();

private:
    Task Buy(Need need);
    Need need;
    std::function<void()> BuySuccessAction;
};
