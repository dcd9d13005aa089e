// A bar over a story, for whoever lets the player wait there. Nothing shows it: the way on has a bar of its own.
#pragma once
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/Game.h"

class StoryLoading : public Component {
public:
    Ref<Node> Newloading;
    Ref<Image> loadingImage;
    Ref<Text> LoadingText;
    Ref<Slider> LoadingSlider;
    float Value = 0;                       // 0 to 1
    static inline bool m_Destroy = false;  // the stage has a bar of its own

    void OnFirstFrame() override;
    void OnFrame() override;
};
