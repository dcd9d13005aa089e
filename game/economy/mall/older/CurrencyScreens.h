// Older panels that sell gold and diamonds: the currency window, and the packages for new levels.
#pragma once
#include "game/items/ListScreen.h"

class PurchaseCreditsScreen : public ListScreen {
public:
    enum Tab { Gold, Diamonds };
    Ref<Text> goldCounter, gemCounter;
    void Redraw() override;

private:
    void Buy(int row);
    Task Exchange(int row);
};

class LevelUpPackageLine : public Component {
public:
    Ref<Text> TitleName, ItemTextLabel, ButtonText;
    int RewardIndex = 0;  // the last digit of the node's name
    void OnCreated() override;
};
class ShopLevelUpScreen : public BenchScreen {
public:
    List<Ref<LevelUpPackageLine>> packageLines;
};
