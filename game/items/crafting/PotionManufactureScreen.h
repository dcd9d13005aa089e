// Brews special potions from herbs. This can fail; two skills of the character make success likelier.
#pragma once
#include "game/items/BenchScreen.h"

class MaterialItemSlot;

class PotionManufactureScreen : public BenchScreen {
public:
    List<Ref<MaterialItemSlot>> herbs;
    List<Ref<Text>> chances;  // of the blessed potion and of the superlative one
    Ref<Text> failText;

    void OnClickManufacture();
    void Redraw() override;

private:
    Task Brew();
};
