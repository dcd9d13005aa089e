#include "game/items/accessories/MaterialCards.h"

#include "game/core/sound/SoundManager.h"

FIELDS(AccessoryNormalUpgradeAnimation, Component, MaterialSkeletonAnimation, MainSkeletonAnimation)

Task AccessoryNormalUpgradeAnimation::AnimationUpdate(int materials) {
    List<Ref<SkeletonAnimation>> shown;
    for (int i = 0; i < std::min(materials, MaterialSkeletonAnimation.Count()); i++)
        shown.Add(MaterialSkeletonAnimation[i]);
    auto start = [](SkeletonAnimation& figure, const char* motion) {
        figure.SetAnimationName("");  // or it would not begin anew
        figure.SetAnimationName(motion);
        figure.node->SetActive(true);
    };
    for (auto& card : shown) start(*card, "Card FX");
    start(*MainSkeletonAnimation, "animation");
    SoundManager::PlaySFX("NormalUpgradeSound");
    constexpr float lasts = .6f;
    co_await Seconds(lasts);
    for (auto& card : shown) card->node->SetActive(false);
    MainSkeletonAnimation->node->SetActive(false);
}
