// The combat statistics of another player.
#pragma once
#include "game/ui/ActiveScreen.h"

class OtherPlayerDetailsScreen : public ActiveScreen {
public:
    Ref<Text> hpValue, hpAddedValue, hpRegenValue, bonusGoldDropValue, mpValue, mpAddedValue, mpRegenValue,
        bonusExpValue, atkValue, atkAddedValue, inValue, CritDmgValue, skillBonusDmgValue, strValue, atkSpdValue,
        critRateValue, hitRateValue, bossBonisDmgValue, defValue, dodgeRate, rturnDmgValue, vitValue, armorPtsValue,
        poisonValue, freezeValue, stunValue;
    Ref<Text> playerNameLabel;

    // Asks the server for them, then opens.
    static Task LoadAndShow(int playerID, int playerGender, std::string playerName);

    void Show() override;
    void OnBackButton();  // of the equipment panel's details button, while this is open
    void OnCloseButtonClick();
    void InitializeValues();

private:
    Ref<Button> DetailsButton() const;
};
