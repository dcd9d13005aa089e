// The panels of gifts: all kinds on tabs, and the gift for a new level that greets in the village.
#pragma once
#include "game/events/benefits/Benefits.h"
#include "game/items/ListScreen.h"

class DiaChargeBenefitScreen : public ListScreen {
public:
    Ref<Text> accPointText, Description;
    Ref<Node> FirstChargeUObject, PointCharge, firstClaim, firstCharge;
    List<Ref<Node>> GiftAlarms;  // on the tabs

    void InitialzedUI() { isOld = true; }          // after a purchase
    void InitGiftDiaEachAlarm() { isOld = true; }  // after diamonds or points have changed
    void OnChargeButtonActION();                   // to the shop
    void OnActionButton();                         // the gift for the first charge
    void Redraw() override;

protected:
    TaskOf<bool> Load(int) override;

private:
    Task Claim(Benefits::RewardType type, int place);
};

class EventMallScreen : public DiaChargeBenefitScreen {
public:
    void UpdateUI() { isOld = true; }
    void OnOthersButtonClick();  // gifts of all kinds
};

class LevelUpRewardPopUpScreen : public ObtainScreen {
public:
    void Show() override;
    void OnLevelButtonActionConfirm();
};
