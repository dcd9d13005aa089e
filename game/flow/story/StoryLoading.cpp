#include "game/flow/story/StoryLoading.h"

#include "engine/core/Time.h"
#include "game/core/text/Localization.h"

FIELDS(StoryLoading, Component, Newloading, loadingImage, LoadingText, LoadingSlider, Value)

void StoryLoading::OnFirstFrame() {
    m_Destroy = false;
    loadingImage->sprite = Sprites::Find("loadingbundle", "tip" + std::to_string(Random(1, 3)));
}

void StoryLoading::OnFrame() {
    constexpr float way = 1280, speed = 2560, height = -162;
    if (m_Destroy) return node->Destroy();
    float part = Clamp01(Value), at = Newloading->AnchoredPosition().x;
    Newloading->SetAnchoredPosition({MoveTowards(at, part * way - way / 2, speed * Time::delta), height});
    LoadingSlider->SetValue(part);
    LoadingText->text = Localization::Localize("Loading") + " " + std::to_string(int(part * 100)) + "%";
}
