// A loading bar over a story. Nothing shows it: the loading scene has its own bar.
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
    static inline bool m_Destroy = false;  // true: the bar removes itself in the next frame

    void OnFirstFrame() override;
    void OnFrame() override;
};
