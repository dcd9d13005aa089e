// Sells more slots for one of the bags, for diamonds.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/BenchScreen.h"

class InventoryExpansionScreen : public BenchScreen {
public:
    Ref<Node> hint;  // shown until a bag is chosen
    List<Ref<Image>> dim, chosen;
    Ref<Button> confirm;
    List<Ref<Text>> inventoryTypeText, inventoryCountText;

    void OnSlotButonClick(int value);  // chooses a bag by its place on the panel, 1 to 5
    void OnConfirmButtonClick();
    void Redraw() override;

private:
    Task Expand(int bag);
    int currentValue = 0;
};
