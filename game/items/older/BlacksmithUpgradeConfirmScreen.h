// A piece that was upgraded, with its experience. Leads back to an empty bench.
#pragma once
#include "game/items/BenchScreen.h"

class UpgradeSlot;

class BlacksmithUpgradeConfirmScreen : public BenchScreen {
public:
    Ref<UpgradeSlot> visualUpgradeSlot;
    Ref<Text> itemName, itemEXPLabel;
    Ref<Slider> itemEXPSlider;

    void StartWith(const Thing& thing) override;
    void OnConfirmButtonClick();
};
