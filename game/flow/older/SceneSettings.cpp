#include "game/flow/older/SceneSettings.h"

#include "game/core/sound/SoundManager.h"

FIELDS(Settings_Arrow, Component, leftArrow, rightArrow, qualityLabel)
FIELDS(Settings_BackgroundMusic, Component)
CALLS(Settings_Arrow, OnClick)

void Settings_Arrow::OnClick() {
    if (node != leftArrow && node != rightArrow) return;
    constexpr int most = 3;
    count = (count + (node == leftArrow ? most - 2 : 0)) % most + 1;
    QualityLabel();
}
void Settings_Arrow::QualityLabel() {
    constexpr const char* names[] = {"Low", "Normal", "High"};
    SoundManager::PlayButtonTapSFX();
    qualityLabel->text = names[count - 1];
}

void Settings_BackgroundMusic::OnCreated() { SoundManager::UpdateVolume(); }
void Settings_BackgroundMusic::OnFrame() {
    SoundManager::SetBGMVolume(SoundManager::BGMVolume());
    SoundManager::SetSFXVolume(SoundManager::SFXVolume());
}
