// Settings within a scene: arrows that choose the quality of the picture, and a component that applies the volumes.
#pragma once
#include "engine/ui/Graphics.h"
#include "game/core/Game.h"

class Settings_Arrow : public Component {  // on each of the two arrows
public:
    Ref<Node> leftArrow, rightArrow;
    Ref<Text> qualityLabel;
    static inline int count = 1;  // 1 low, 2 normal, 3 high; shared by both arrows

    void OnClick();
    void QualityLabel();
};

class Settings_BackgroundMusic : public Component {
public:
    void OnCreated() override;
    void OnFrame() override;
};
