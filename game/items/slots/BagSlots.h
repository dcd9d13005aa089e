// Cells of the bag and of the companions' list. Beside the thing they show whether it is worn, and the marks that the
// open panels set.
#pragma once
#include "game/items/slots/ItemSlot.h"

enum class BagItemMark;

class InventorySlot : public ItemSlot {
public:
    Ref<Text> equippedLabel, cancelLabel;  // the first: the thing is worn; the second: an open panel has taken it
    Ref<Image> blackOverlaySprite;         // behind both labels: a gold frame or a veil
    Ref<Node> checkMark;                   // the thing is picked, for example for a sale
    Ref<Image> comparedSign;               // arrow up: better than what is worn; down: worse
    Ref<Node> newSign;                     // the thing came since the player last looked

    void Show(const Thing& thing) override;
    void SetMark(BagItemMark mark);
    void SetSigns(int comparison, bool isNew);  // `comparison`: 1 better than what is worn, -1 worse
};

class PetInventorySlot : public InventorySlot {
public:
    Ref<Text> petNameLabel;
    Ref<Image> typeImage;   // icon of the companion's class
    Ref<Node> chosenFrame;  // around the companion whose details are shown
    void Show(const Thing& thing) override;
};
