#include "game/items/accessories/MaterialCards.h"

#include "game/core/sound/SoundManager.h"

FIELDS(AccessoryNormalUpgradeAnimation, SingletonParent, materialLights, mainLight)

Task AccessoryNormalUpgradeAnimation::AnimationUpdate(int materials) {
    constexpr double lasts = .6;
    auto shine = [this, materials](bool on) {
        for (int i = 0; i < std::min(materials, materialLights.Count()); i++) materialLights[i]->SetActive(on);
        mainLight->SetActive(on);
    };
    shine(true);
    SoundManager::PlaySFX(AudioNames::NORMAL_UPGRADE);
    co_await Seconds(lasts);
    shine(false);
}

Task AccessoryNormalUpgradeAnimation::PlayCharmAnimation() {
    constexpr double untilSound = .5, rest = 1;
    mainLight->SetActive(true);
    co_await Seconds(untilSound);
    SoundManager::PlaySFX(AudioNames::UPGRADE_AND_GIVINGOPTION);
    co_await Seconds(rest);
    mainLight->SetActive(false);
}
