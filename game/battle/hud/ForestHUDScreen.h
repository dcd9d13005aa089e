// The display over a fight: name, health, mana, money, and the pause button.
#pragma once
#include "game/ui/ActiveScreen.h"

class ForestHUDScreen : public ActiveScreen {
public:
    Ref<Text> playerName, playerLevel, channelText, hpNumerator, hpDenominator, mpNumerator, mpDenominator, goldValue,
        gemValue, staminaValue, expPercentage;
    Ref<Image> hpSlider, mpSlider, expBar;
    Ref<Node> movementHUDToggle, movementCloseHUDToggle, movementContainer, goldGetAnimation, partyPopUp;
    Ref<Node> lineSign;  // shown in a fight with others while the server is silent: blows count only afterwards

    void Show() override;
    void OnLateFrame() override;
    void InitializePlayerData();  // also gives the character full health and mana
    void ShowHp();
    void ShowMp();
    void ShowMoney();
    virtual void InitializeEXPSlider();
    void OnPauseClick();
    void OnMoveMentToggleClick();
    void OnMoveMentCloseToggleClick();

private:
    void ShowLineSign();
};
