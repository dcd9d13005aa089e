// Makes gemstones from fragments and sand. The first panel chooses the gemstone, the second the sand.
#pragma once
#include "game/items/BenchScreen.h"

class MaterialItemSlot;

class GemStoneCreateSelectScreen : public BenchScreen {
public:
    List<Ref<MaterialItemSlot>> fragmentSlots;
    void OnCreated() override;
    void Redraw() override;
};

class GemStoneCreationScreen : public BenchScreen {
public:
    Ref<Text> headerLabel;
    Ref<Image> gemStoneEndProductSprite, createButton;
    Ref<MaterialItemSlot> fragmentSlot;
    List<Ref<MaterialItemSlot>> sandSlots;
    List<Ref<Node>> sandMarks;
    int kind = 0;  // the fragments' index in the tables

    void OnCreated() override;
    void Redraw() override;
    void OnMessageClosed() override;  // returns to the choice of gemstones
    void OnCreateButtonClick();

private:
    Task Create();
    int sand = -1;
};
