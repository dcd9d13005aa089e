// Shows an upgraded piece and its experience. "Confirm" closes it and takes the piece off the upgrade panel.
#pragma once
#include "game/items/BenchScreen.h"

class UpgradeSlot;

class BlacksmithUpgradeConfirmScreen : public BenchScreen {
public:
    Ref<UpgradeSlot> visualUpgradeSlot;
    Ref<Text> itemName, itemEXPLabel;
    Ref<Slider> itemEXPSlider;

    void StartWithThing(const Thing& thing) override;
    void OnConfirmButtonClick();
};
