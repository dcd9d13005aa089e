#include "game/flow/settings/SettingsScreen.h"

#include <cmath>

#include "engine/data/Format.h"
#include "engine/data/Settings.h"
#include "engine/device/Device.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/figure/Lights.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Properties.h"
#include "game/core/state/Scenes.h"
#include "game/core/tables/Items.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(SettingsScreen, ActiveScreen, bgmSlider, sfxSlider, hpSlider, mpSlider, bgmPercentage, sfxPercentage,
       hpPercentage, mpPercentage, playerId, pesoValue, hpToggle, mpToggle, Partyinvite, Titleinvite,
       CompanionSkillCutin, Aurainvite, Shadow1, PushMessage2, pages, tabs, HpPotions, MpPotions)
CALLS(SettingsScreen, OnTab, OnBGMSliderChange, OnSFXSliderChange, OnPartyRefuseToggleClick, OnTitleRefuseToggleClick,
      OnCompanionSkillCutRefuseToggleClick, OnAuraRefuseToggleClick, ToggleEvent, OnHPToggleClick, OnMPToggleClick,
      OnHPSliderChange, OnMPSliderChange, OnHpPotionClick, OnMpPotionClick, OnBackButtonClick, OnGoogleButtonClick,
      OnGameCenterButtonClick, OnWalletButtonClick, OnReturnToCharSelectButtonClick, OnLogOutButtonClick,
      OnExitButtonClick, AskToLeave)

static PlayerSaveData& Options() { return PlayerSaveData::playerSaveData; }
static std::string Percent(float value, float atFull = 100) {
    return std::to_string(int(std::floor(value * atFull))) + "%";
}
// A full slider means 90%: the potion is drunk when health or mana has fallen to nine tenths of the slider's value.
constexpr float potionsAtFull = 90;

void SettingsScreen::Show() {
    ActiveScreen::Show();
    ShowSliders();
    const std::pair<Ref<Toggle>, bool> toggles[] = {{hpToggle, AutoHPPotionIsOn},
                                                    {mpToggle, AutoMPPotionIsOn},
                                                    {Partyinvite, Options().PartyNoApply},
                                                    {Titleinvite, Options().TitleApply},
                                                    {CompanionSkillCutin, Options().CompanionSkillCutApply},
                                                    {Aurainvite, Options().AuraApply},
                                                    {Shadow1, Options().Character_Shadow},
                                                    {PushMessage2, Options().PushMessage}};
    for (auto& [toggle, on] : toggles) toggle->SetIsOn(on);
    playerId->text = std::to_string(UserIDRandNumber);
    OnTab(0);
    const bool isInVillage = UIScreenManager::Instance()->IsVisible("LobbyHUDPanel");
    const bool isInFight = !isInVillage && Scenes::Active() != "WorldMap";
    if (auto controls = Node::FindActive("ControllerPanel"); controls && isInFight) controls->SetActive(false);
}

void SettingsScreen::ShowSliders() {
    bgmSlider->SetValue(SoundManager::BGMVolume());
    sfxSlider->SetValue(SoundManager::SFXVolume());
    hpSlider->SetValue(AutoHPPotionValue);
    mpSlider->SetValue(AutoMPPotionValue);
    hpSlider->interactable = AutoHPPotionIsOn;
    mpSlider->interactable = AutoMPPotionIsOn;
    bgmPercentage->text = Percent(SoundManager::BGMVolume());
    sfxPercentage->text = Percent(SoundManager::SFXVolume());
    hpPercentage->text = Percent(AutoHPPotionValue, potionsAtFull) + " HP";
    mpPercentage->text = Percent(AutoMPPotionValue, potionsAtFull) + " MP";
}

void SettingsScreen::OnTab(int index) {
    SoundManager::PlayButtonTapSFX();
    for (int i = 0; i < pages.Count(); i++) {
        pages[i]->SetActive(i == index);
        tabs[i]->Get<Image>()->sprite = Sprites::Find(i == index ? "tab_on" : "tab");
    }
    pesoValue->text = "";
    ShowChosenPotions();
}

void SettingsScreen::OnBackButtonClick() {
    SoundManager::PlayButtonTapSFX();
    OnBack();
}

// --- Gameplay

void SettingsScreen::OnBGMSliderChange(float value) {
    SoundManager::SetBGMVolume(value);
    bgmPercentage->text = Percent(value);
}
void SettingsScreen::OnSFXSliderChange(float value) {
    SoundManager::SetSFXVolume(value);
    sfxPercentage->text = Percent(value);
}

static void Keep(bool PlayerSaveData::*option, bool on) {
    Options().*option = on;
    PlayerSaveData::Save();
    FigureLight::ApplyVisibilitySettings();
}
void SettingsScreen::OnPartyRefuseToggleClick(bool on) {
    Keep(&PlayerSaveData::PartyNoApply, on);
    if (SceneName == "Lobby") GameInfoProperties::SetProperties();  // shown to players who tap on this character
}
void SettingsScreen::OnTitleRefuseToggleClick(bool on) { Keep(&PlayerSaveData::TitleApply, on); }
void SettingsScreen::OnCompanionSkillCutRefuseToggleClick(bool on) {
    Keep(&PlayerSaveData::CompanionSkillCutApply, on);
}
void SettingsScreen::OnAuraRefuseToggleClick(bool on) { Keep(&PlayerSaveData::AuraApply, on); }

void SettingsScreen::ToggleEvent(int event, bool on) {
    if (event == int(eToggleEvent::eCharacter_Shadow)) {
        Keep(&PlayerSaveData::Character_Shadow, on);
        if (SetHide) SetHide(!on);
    }
    if (event == int(eToggleEvent::ePushMessage)) {
        Keep(&PlayerSaveData::PushMessage, on);
        PhoneService::Push().Call(on ? "subscribe" : "unsubscribe", "OrvanePush");
    }
}

// --- Drinking potions automatically

void SettingsScreen::OnHPToggleClick(bool on) {
    AutoHPPotionIsOn = hpSlider->interactable = on;
    Settings::SetFloat("GameInformation.AutoHPPotionIsOn", on);
}
void SettingsScreen::OnMPToggleClick(bool on) {
    AutoMPPotionIsOn = mpSlider->interactable = on;
    Settings::SetFloat("GameInformation.AutoMPPotionIsOn", on);
}
void SettingsScreen::OnHPSliderChange(float value) {
    AutoHPPotionValue = Clamp01(value);
    Settings::SetFloat("GameInformation.AutoHPPotionValue", AutoHPPotionValue);
    hpPercentage->text = Percent(AutoHPPotionValue, potionsAtFull) + " HP";
}
void SettingsScreen::OnMPSliderChange(float value) {
    AutoMPPotionValue = Clamp01(value);
    Settings::SetFloat("GameInformation.AutoMPPotionValue", AutoMPPotionValue);
    mpPercentage->text = Percent(AutoMPPotionValue, potionsAtFull) + " MP";
}

// A tap on the chosen potion ends the choice. Only then can another be chosen, unless the game no longer has the chosen
// one.
static void Choose(int& chosen, int itemId, const char* key) {
    if (chosen == itemId)
        chosen = 0;
    else if (!GameDictionary::FindEquipment(chosen))
        chosen = itemId;
    Settings::SetInt(key, chosen);
}
void SettingsScreen::OnHpPotionClick(int itemId) {
    Choose(EquipPotHp, itemId, "GameInformation.potHp");
    ShowChosenPotions();
}
void SettingsScreen::OnMpPotionClick(int itemId) {
    Choose(EquipPotMp, itemId, "GameInformation.potMp");
    ShowChosenPotions();
}
void SettingsScreen::ShowChosenPotions() {
    auto show = [](const List<Ref<Node>>& potions, int chosen) {
        for (auto& slot : potions) {
            int id = ToIntOr0(slot->name);
            slot->SetActive(GameDictionary::FindEquipment(id));  // the game no longer has some of them
            slot->FindInTree("Chosen")->SetActive(id == chosen);
        }
    };
    show(HpPotions, EquipPotHp);
    show(MpPotions, EquipPotMp);
}
