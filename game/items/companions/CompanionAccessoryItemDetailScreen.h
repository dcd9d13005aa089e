// What a companion wears: all that a smith can do for it, and taking it off.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/BenchScreen.h"

class ItemSlot;

class CompanionAccessoryItemDetailScreen : public BenchScreen {
public:
    Ref<ItemSlot> itemSlot;
    Ref<Text> ItemName, ItemMainOptionText;
    List<Ref<Text>> ItemOptionsText;
    List<Ref<Button>> workButtons;  // it stays where it is meanwhile

    void OnUnEquipButtonClick();
    void StartWith(const Thing& thing) override;
    void Redraw() override;
    bool StaysForNextPanel() const override { return true; }

private:
    int Place(int& companionId) const;  // from 1; 0 if nobody wears it any more
    Task TakeOff();
    int id = 0;
};
