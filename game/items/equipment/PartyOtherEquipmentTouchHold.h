// On the cells of the equipment panel: while a finger rests on what another player wears, one reads what it does.
#pragma once
#include "engine/ui/Control.h"
#include "game/items/Thing.h"

class PartyOtherEquipmentTouchHold : public Control {
public:
    int HandledEvents() const override;
    void OnDown(Pointer&) override;
    void OnUp(Pointer&) override;
    static void FillInfoBox(Node& box, const Thing& thing, const std::string& more = {});  // in its "Name" and "Words"
};
