// What a companion wears: making it stronger, and taking it off.
#pragma once
#include "game/items/BenchScreen.h"

class ItemSlot;

class CompanionAccessoryItemDetailScreen : public BenchScreen {
public:
    Ref<ItemSlot> itemSlot;
    Ref<Text> ItemName, ItemMainOptionText;
    List<Ref<Text>> ItemOptionsText;

    void OnUnEquipButtonClick();
    void OnStrengthenButtonClick();  // it stays where it is meanwhile
    void Receive(const Thing& thing) override;
    void Redraw() override;
    bool Stays() const override { return true; }

private:
    int Place(int& companion) const;  // from 1; 0 if nobody wears it any more
    Task TakeOff();
    int id = 0;
};
