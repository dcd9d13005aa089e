// A part of each cell of the equipment panel: shows details of another player's thing while a finger rests on it.
#pragma once
#include "engine/ui/Control.h"
#include "game/items/Thing.h"

class PartyOtherEquipmentTouchHold : public Control {
public:
    int HandledEvents() const override;
    void OnDown(Pointer&) override;
    void OnUp(Pointer&) override;
    // Shows the thing's details in the texts "Name" and "Words" of the box; `more` is added at the end.
    static void FillInfoBox(Node& box, const Thing& thing, const std::string& more = {});
};
