#include "game/items/accessories/MaterialCards.h"

#include "game/core/sound/SoundManager.h"

FIELDS(AccessoryNormalUpgradeAnimation, Component, MaterialSkeletonAnimation, MainSkeletonAnimation)

static void Start(SkeletonAnimation& figure, const char* motion) {
    figure.SetAnimationName("");  // or it would not begin anew
    figure.SetAnimationName(motion);
    figure.node->SetActive(true);
}

Task AccessoryNormalUpgradeAnimation::AnimationUpdate(int materials) {
    List<Ref<SkeletonAnimation>> shown;
    for (int i = 0; i < std::min(materials, MaterialSkeletonAnimation.Count()); i++)
        shown.Add(MaterialSkeletonAnimation[i]);
    for (auto& card : shown) Start(*card, "Card FX");
    Start(*MainSkeletonAnimation, "animation");
    SoundManager::PlaySFX("NormalUpgradeSound");
    constexpr float lasts = .6f;
    co_await Seconds(lasts);
    for (auto& card : shown) card->node->SetActive(false);
    MainSkeletonAnimation->node->SetActive(false);
}

Task AccessoryNormalUpgradeAnimation::Charmed() {
    constexpr float untilSound = .5f, rest = 1;
    Start(*MainSkeletonAnimation, "animation");
    co_await Seconds(untilSound);
    SoundManager::PlaySFX(AudioNames::UPGRADE_AND_GIVINGOPTION);
    co_await Seconds(rest);
    MainSkeletonAnimation->node->SetActive(false);
}
