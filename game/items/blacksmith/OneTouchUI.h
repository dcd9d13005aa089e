// Brings a weapon, armour or a companion to its highest upgrade at once, for diamonds. First it shows the result and
// the price.
#pragma once
#include "game/items/BenchScreen.h"
#include "game/net/Ask.h"

class UpgradeSlot;

class OneTouchUI : public BenchScreen {
public:
    Ref<UpgradeSlot> itemSlot, resultSlot;
    List<Ref<Text>> stateTexts, beforeTexts, afterTexts;  // a line for each value
    Ref<Text> priceText;
    Ref<Node> confirm;

    void StartWithThing(const Thing& thing) override;
    void OnOneTouchUpgrade();

private:
    Task LoadPrice();
    Task Upgrade();
    void Draw(const JSONNode& result);
    Thing thing;
};
