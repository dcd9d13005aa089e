// The picture of a reward. While the player holds it down, a window says what the reward is.
#pragma once
#include "engine/ui/Control.h"
#include "game/core/Game.h"

class RewardItemInfo : public Control {
public:
    Ref<Node> infoWindow;
    Ref<Text> titleText, contentsText;

    // `isUniliteral`: the text is translated as a whole, not word by word.
    void SetItemInfo(std::string_view text, bool isTitle, bool isUniliteral);

    int HandledEvents() const override { return Down | Up; }
    void OnDown(Pointer&) override;
    void OnUp(Pointer&) override { infoWindow->SetActive(false); }
};
