// Offers the four kinds of stones that add or change the options of equipment, for diamonds: one stone, or five for
// less.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/BenchScreen.h"

class OptionStoneAdPopUpScreen : public BenchScreen {
public:
    enum class OptionStoneType { Additional, Restructure, Alteration, Growing };
    Ref<Image> HeaderImage;
    Ref<Text> HeaderText, TopText, MiddleText, onePriceText, bundlePriceText, onePrice, bundlePrice, undiscountedPrice;
    List<Ref<Button>> PickButtonParent;  // one for each `OptionStoneType`

    void OnClickPickStoneOption(int kind);
    void OnClickBuyStone(int count);  // `count`: 1, or 5 for the bundle
    void Redraw() override;

private:
    Task Buy(int product);
    int PurchaseType = 0;
};
