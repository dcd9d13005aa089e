// The panels of gifts: all kinds on tabs, and the gift for a new level that greets in the village.
#pragma once
#include "game/events/benefits/Benefits.h"
#include "game/items/ListScreen.h"

class BenefitScreen : public ListScreen {
public:
    Ref<Text> accPointText;
    Ref<Node> FirstChargeUObject, firstClaim, firstCharge;
    List<Ref<Node>> GiftAlarms;  // on the tabs

    void OnChargeButtonActION();  // to the shop
    void OnActionButton();        // the gift for the first charge
    void OnInfoButtonClick();     // what that brings, compared with what is worn

protected:
    void ShowRewardSteps(Benefits::RewardType type);
    TaskOf<bool> Load(int) override;
    virtual void OnFirstChargeRewardClaimed() {}

private:
    Task Claim(Benefits::RewardType type, int stepNumber);
};

class DiaChargeBenefitScreen : public BenefitScreen {
public:
    Ref<Text> Description;
    Ref<Node> PointCharge;

    void InitialzedUI() { StartTask(Reload()); }         // after a purchase
    void InitGiftDiaEachAlarm() { needsRedraw = true; }  // after diamonds or points have changed
    void Show() override;                                // where the player has left it
    void Redraw() override;

protected:
    void OnFirstChargeRewardClaimed() override { ActiveScreen::OnBack(); }  // its view has nothing left to show

private:
    static inline int shown = 0;
};

class LevelUpRewardPopUpScreen : public ObtainScreen {
public:
    void Show() override;
    void OnLevelButtonActionConfirm();

private:
    bool isClaiming = false;
};
