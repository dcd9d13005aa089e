// Turns a hundred pieces of an ore into one unique ore.
#pragma once
#include "game/items/BenchScreen.h"

class ItemSlot;
class MaterialItemSlot;

class MaterialProcessing : public BenchScreen {
public:
    Ref<MaterialItemSlot> ItemImage;
    Ref<ItemSlot> NextItemImage;
    Ref<Text> ProcessingText;
    List<Ref<Button>> ButtonImage;
    Ref<Button> lessButton, moreButton;

    void OnProductiondifficulty(int value);  // which ore: 1 to 3
    void OnMultyCountButtonClick(int step);
    void OnMakingButtonClick();
    void Redraw() override;
    int Tabs() const override;
    void OnBack() override;

private:
    Task Make();
    int iMaterialKinds = 1;
    static inline int iCount = 1;  // kept for the next visit
};
