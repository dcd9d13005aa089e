// The own character's combat statistics.
#pragma once
#include "game/items/equipment/OtherPlayerDetailsScreen.h"

class PlayerDetailsScreen : public OtherPlayerDetailsScreen {
public:
    Ref<Text> powerValueText;
    void InitializeValues() override;
    void Redraw() override { InitializeValues(); }
};
