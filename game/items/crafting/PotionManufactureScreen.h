// Herbs brewed into special potions. It can fail; two skills of the character help.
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
