// Brews special potions from herbs. This can fail; two skills of the character make success likelier.
#pragma once
#include "game/items/BenchScreen.h"

class MaterialItemSlot;

class PotionManufactureScreen : public BenchScreen {
public:
    List<Ref<MaterialItemSlot>> herbs;
    Ref<Text> probabilitiesInfoText;

    void OnClickManufacture();
    void Redraw() override;

private:
    Task Brew();
};
