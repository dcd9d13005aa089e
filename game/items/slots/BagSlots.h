// Cells of the bag and of the companions' list. Beside the thing they show whether it is worn, and the marks that the
// open panels set.
#pragma once
#include "game/items/slots/ItemSlot.h"

enum class BagItemMark;

class InventorySlot : public ItemSlot {
public:
    Ref<Text> equippedLabel, cancelLabel;  // for a worn thing; for one that an open panel has taken
    Ref<Image> blackOverlaySprite;         // behind both labels
    Ref<Node> checkMark;                   // picked, such as for a sale
    Ref<Image> comparedSign;               // arrow up: better than what is worn; down: worse
    Ref<Node> newSign;                     // the thing came since the player last looked

    void Show(const Thing& thing) override;
    void SetMark(BagItemMark mark);
    void SetSigns(int comparison, bool isNew);  // better than what is worn: 1; worse: -1
};

class PetInventorySlot : public InventorySlot {
public:
    Ref<Text> petNameLabel;
    Ref<Image> typeImage;   // of its class
    Ref<Node> chosenFrame;  // around the companion whose details are shown
    void Show(const Thing& thing) override;
};
