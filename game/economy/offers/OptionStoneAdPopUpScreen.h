// The four stones that work on a piece's option lines, for diamonds: one, or five for less.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/BenchScreen.h"

class OptionStoneAdPopUpScreen : public BenchScreen {
public:
    enum class OptionStoneType { Additional, Restructure, Alteration, Growing };
    Ref<Image> HeaderImage;
    Ref<Text> HeaderText, TopText, MiddleText, onePriceText, bundlePriceText;
    List<Ref<Button>> PickButtonParent;  // by kind of stone

    void OnClickPickStoneOption(int kind);
    void OnClickBuyStone(int count);  // 5: the bundle
    void Show() override;
    void Redraw() override;

private:
    Task Buy(int product);
    int PurchaseType = 0;
};
