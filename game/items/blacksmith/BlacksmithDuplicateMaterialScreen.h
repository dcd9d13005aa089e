// Second ones of a thing, for panels that use one up: those that are ready, those that must be upgraded first, and a
// copy for diamonds. What is chosen goes to the panel below, like a tap in the bag.
#pragma once
#include "game/items/BenchScreen.h"

class ItemSlot;
class ItemViewer;

class BlacksmithDuplicateMaterialScreen : public BenchScreen {
public:
    Ref<Text> duplicateContentText, LeftInfoText, RightInfoText;
    Ref<ItemSlot> selectedItem;
    Ref<ItemViewer> itemViewer;
    Ref<Node> duplicateButton;

    void StartWith(const Thing& thing) override;
    void Redraw() override;
    void OnClickDuplicateItem();
    void ChooseCopy(const Thing& copy);

private:
    Task LoadPrice();
    Task Duplicate();
    Thing original;
};
