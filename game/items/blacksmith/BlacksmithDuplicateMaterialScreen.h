// Lists copies of a thing for a panel that uses one up: those that are ready, and those that must be upgraded first.
// Another copy can be made for diamonds. The panel below gets the chosen copy as if it had been tapped in the bag.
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

    void StartWithThing(const Thing& thing) override;
    void Redraw() override;
    void OnClickDuplicateItem();
    void ChooseCopy(const Thing& copy);

private:
    Task LoadPrice();
    Task Duplicate();
    Thing original;
};
