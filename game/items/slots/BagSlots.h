// Cells of the bag and of the companions' list: beside the thing, whether it is worn, and what the open panels have
// marked.
#pragma once
#include "game/items/slots/ItemSlot.h"

enum class BagMark;

class InventorySlot : public ItemSlot {
public:
    Ref<Text> equippedLabel, cancelLabel;  // worn; chosen by a panel
    Ref<Image> blackOverlaySprite;         // under both
    Ref<Node> checkMark;                   // picked, for a sale say
    Ref<Image> comparedSign;               // with what is worn: an arrow up, or down for what can go
    Ref<Node> newSign;                     // it came since the player last looked

    void Show(const Thing& thing) override;
    void SetMark(BagMark mark);
    void SetSigns(int comparison, bool isNew);  // better than what is worn: 1; worse: -1
};

class PetInventorySlot : public InventorySlot {
public:
    Ref<Text> petNameLabel;
    Ref<Image> typeImage;   // of its class
    Ref<Node> chosenFrame;  // its details are shown
    void Show(const Thing& thing) override;
};
