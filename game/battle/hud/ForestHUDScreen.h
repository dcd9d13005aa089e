// The display over a fight: name, health, mana, money, and the pause button.
#pragma once
#include <functional>

#include "game/ui/ActiveScreen.h"

class ForestHUDScreen : public ActiveScreen {
public:
    Ref<Text> playerName, playerLevel, channelText, hpNumerator, hpDenominator, mpNumerator, mpDenominator, goldValue,
        gemValue, staminaValue, expPercentage;
    Ref<Image> hpSlider, mpSlider, expBar;
    Ref<Node> movementHUDToggle, movementCloseHUDToggle, movementContainer, goldGetAnimation, partyPopUp;
    // Shown in a fight with others while the server is silent, as blows count only afterwards. In the temple and in
    // raids, where no list shows the party's members, also while another player's line is interrupted.
    Ref<Text> lineSign;
    static inline std::function<bool()> isFriendInterrupted;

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
