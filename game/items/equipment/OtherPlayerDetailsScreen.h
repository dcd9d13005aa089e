// The combat statistics of another player.
#pragma once
#include "game/ui/ActiveScreen.h"

class OtherPlayerDetailsScreen : public ActiveScreen {
public:
    Ref<Text> hpValue, hpRegenValue, bonusGoldDropValue, mpValue, mpRegenValue, bonusExpValue, atkValue, inValue,
        CritDmgValue, skillBonusDmgValue, strValue, critRateValue, hitRateValue, bossBonisDmgValue, defValue, dodgeRate,
        rturnDmgValue, vitValue, armorPtsValue, poisonValue, freezeValue, stunValue;
    Ref<Text> playerNameLabel;

    void Redraw() override;
    void OnCloseButtonClick();
    virtual void InitializeValues();
};
