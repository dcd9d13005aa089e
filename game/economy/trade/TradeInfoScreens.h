// Windows with details of what is traded: a thing, a companion, a part of a stack. The caller sets their button.
#pragma once
#include "game/items/BenchScreen.h"
#include "game/ui/Keypad.h"

class FragementSlot;
class ItemSlot;

class TradeItemInfoScreen : public BenchScreen {
public:
    Ref<ItemSlot> itemSlot;
    Ref<Text> itemName, levelText, strengthText, betterText, linesText, tradeText;
    Ref<Button> tradeButton;
    Ref<Node> Window, Sockets;
    List<Ref<FragementSlot>> m_fragementSlots;  // the sockets with their gems
    static void Open(const Thing& thing, const char* buttonText = "", std::function<void()> onChosen = {});
    // Returns a text such as "Damage 120~150"; "" for things that nobody wears.
    static std::string DescribeStrength(const Thing& thing);
    void OnTradeButtonClick();
    void Redraw() override;

private:
    void FitWindow(bool hasSockets);
    Thing thing;
    std::string action;
    std::function<void()> chosen;
};

class TradeCompanionInfoScreen : public BenchScreen {
public:
    Ref<Node> petSpawner;
    Ref<Text> petNameLabel, strengthenLevelValueLabel, numbersText, valuesText, skillNameLabel, skillDescriptionLabel;
    Ref<Image> skillIconSprite;
    List<Ref<Node>> petGradeIconList;
    static void Open(Shared<PetItem> pet);
    void Redraw() override;

private:
    Shared<PetItem> pet;
};

class TradeQuantityScreen : public BenchScreen {
public:
    Ref<Text> titleText, itemQuantity, maxText, tradeText;
    Ref<Node> Window;
    Ref<ItemSlot> itemSlot;
    Ref<Button> addQuantity, minusQuantity, maxQuantity, tradeButton;
    Ref<Keypad> keypad;
    // Asks how many of a stack to trade. Without `onChosen` it only shows how many there are.
    static void Open(const Thing& thing, int maxCount, const char* buttonText = "",
                     std::function<void(int)> onChosen = {});
    void onAddClick() { Set(quantityValue + 1); }
    void onMinusClick() { Set(quantityValue - 1); }
    void OnMaxClick() { Set(most); }
    void onImageClick();  // opens the keypad
    void onTradeClick();
    void Redraw() override;

private:
    void Set(int quantity);
    Thing thing;
    int most = 1, quantityValue = 1;
    std::string action;
    std::function<void(int)> chosen;
};
