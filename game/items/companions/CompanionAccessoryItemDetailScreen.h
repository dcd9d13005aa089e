// Details of an accessory that a companion wears, with buttons that take it off or open a panel of the smith for it.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/BenchScreen.h"

class ItemSlot;

class CompanionAccessoryItemDetailScreen : public BenchScreen {
public:
    Ref<ItemSlot> itemSlot;
    Ref<Text> ItemName, ItemMainOptionText;
    List<Ref<Text>> ItemOptionsText;
    List<Ref<Button>> workButtons;  // open the smith's panels; the companion keeps wearing the accessory

    void OnUnEquipButtonClick();
    void StartWithThing(const Thing& thing) override;
    void Redraw() override;
    bool StaysOpenForNextPanel() const override { return true; }

private:
    struct WornPlace {
        int companionId;
        int place;  // from 1 on
    };
    std::optional<WornPlace> FindWornPlace() const;  // empty: no companion wears the accessory
    Task TakeOff();
    int id = 0;
};
