// Settings that stand in a scene: arrows that name how fine it is drawn, and who keeps the volumes.
#pragma once
#include "engine/ui/Graphics.h"
#include "game/core/Game.h"

class Settings_Arrow : public Component {  // on each of the two
public:
    Ref<Node> leftArrow, rightArrow;
    Ref<Text> qualityLabel;
    static inline int count = 1;  // of both

    void OnClick();
    void QualityLabel();
};

class Settings_BackgroundMusic : public Component {
public:
    void OnCreated() override;
    void OnFrame() override;
};
