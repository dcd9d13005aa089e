// The phone's options, which are saved as soon as they change, and the buttons that leave play.
#pragma once
#include <array>

#include "game/flow/LeavePlay.h"
#include "game/ui/ActiveScreen.h"

class SettingsScreen : public ActiveScreen {
public:
    Ref<Slider> bgmSlider, sfxSlider, hpSlider, mpSlider;
    Ref<Text> bgmPercentage, sfxPercentage, hpPercentage, mpPercentage, playerId, pesoValue;
    Ref<Toggle> hpToggle, mpToggle, Partyinvite, Titleinvite, CompanionSkillCutin, Aurainvite, Shadow1, PushMessage2;
    List<Ref<Node>> pages, tabs;           // gameplay, potions, account
    List<Ref<Node>> HpPotions, MpPotions;  // named by the potion's item id

    enum class eToggleEvent { eNone, eCharacter_Shadow, ePushMessage };

    void OnTab(int index);
    void OnBGMSliderChange(float value);
    void OnSFXSliderChange(float value);
    void OnPartyRefuseToggleClick(bool on);
    void OnTitleRefuseToggleClick(bool on);
    void OnCompanionSkillCutRefuseToggleClick(bool on);
    void OnAuraRefuseToggleClick(bool on);
    void ToggleEvent(int event, bool on);
    void OnHPToggleClick(bool on);
    void OnMPToggleClick(bool on);
    void OnHPSliderChange(float value);
    void OnMPSliderChange(float value);
    void OnHpPotionClick(int itemId);
    void OnMpPotionClick(int itemId);
    void OnBackButtonClick();

    void OnGoogleButtonClick();
    void OnGameCenterButtonClick();
    static Task AccountChangeLogin(std::string emailID, std::string userName, std::string address);
    void OnWalletButtonClick();
    void AskToLeave(bool quitsGame);  // `quitsGame` false: the player goes to the character selection
    void OnReturnToCharSelectButtonClick();
    void OnLogOutButtonClick();
    void OnExitButtonClick(int afterDeletion);

    // Called when the player hides (false) or shows (true) other players' characters.
    static inline std::function<void(bool)> SetHide;

    void Show() override;

private:
    void ShowSliders();
    void ShowChosenPotions();
    void Leave(LeavePlay::To destination);
    static bool AskToLeaveParty(std::function<void()> then);
    Task GetReward();
};

// Deletes the whole account once a sentence has been typed.
class Account_Delete : public Component {
public:
    Ref<Node> confirmPanel;
    Ref<InputField> m_inputField;
    Ref<Text> phrase;  // the sentence to type
    void OnDeleteButtonClick();
    void OnCancelClick() { confirmPanel->SetActive(false); }
    void OnOkClick();
    static const char* AccountDeleteText();

private:
    static Task Delete_Account(Ref<SettingsScreen> settings);
};
