// Sells one thing, or some of a stack. Open it with BenchScreen::OpenWith("InventoryMultipleSellPanel", thing).
#pragma once
#include "game/items/BenchScreen.h"

class ItemSlot;

class InventoryMultipleSellScreen : public BenchScreen {
public:
    Ref<ItemSlot> itemSlot;
    Ref<Text> itemName, itemPriceText, itemCountText;
    Ref<Node> plusSign, minusSign;

    void StartWithThing(const Thing& thing) override;
    void OnAddButtonClick() { Step(1); }
    void OnMinusButtonClick() { Step(-1); }
    void OnYesButtonClick();
    void OnNoButtonClick() { OnBackButtonClick(); }
    void Redraw() override;

private:
    void Step(int step);
    Thing Sold() const;
    Task Sell();
    int kind = 0, id = 0, itemCount = 1;
};
