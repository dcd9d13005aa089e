// Gemstones made of fragments and sand: first which, then with what sand.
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
    int kind = 0;  // of the tables' gemstones

    void OnCreated() override;
    void Redraw() override;
    void OnMessageClosed() override;  // back to the gemstones
    void OnCreateButtonClick();

private:
    Task Create();
    int sand = -1;
};
