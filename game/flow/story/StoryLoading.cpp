// A bar over a story while the stage behind it loads. Nothing shows it: the way there has a bar of its own.
#include "engine/core/Time.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/Game.h"
#include "game/core/text/Localization.h"

class StoryLoading : public Component {
public:
    Ref<Node> Newloading;
    Ref<Image> loadingImage;
    Ref<Text> LoadingText;
    Ref<Slider> LoadingSlider;
    float Value = 0;                       // 0 to 1
    static inline bool m_Destroy = false;  // the stage has a bar of its own

    void OnFirstFrame() override {
        m_Destroy = false;
        loadingImage->sprite = Sprites::Find("loadingbundle", "tip" + std::to_string(Random(1, 3)));
    }
    void OnFrame() override {
        constexpr float way = 1280, speed = 2560, height = -162;
        if (m_Destroy) return node->Destroy();
        float part = Clamp01(Value), at = Newloading->AnchoredPosition().x;
        Newloading->SetAnchoredPosition({MoveTowards(at, part * way - way / 2, speed * Time::delta), height});
        LoadingSlider->SetValue(part);
        LoadingText->text = Localization::Localize("Loading") + " " + std::to_string(int(part * 100)) + "%";
    }
};
FIELDS(StoryLoading, Component, Newloading, loadingImage, LoadingText, LoadingSlider, Value)
