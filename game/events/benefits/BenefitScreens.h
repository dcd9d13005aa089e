// Panels for gifts: all kinds on tabs, and a pop-up in the village for the gift of a new level.
#pragma once
#include "game/events/benefits/Benefits.h"
#include "game/items/ListScreen.h"

class BenefitScreen : public ListScreen {
public:
    Ref<Text> accPointText;
    Ref<Node> FirstChargeUObject, firstClaim, firstCharge;
    List<Ref<Node>> GiftAlarms;  // marks on the tabs where a gift waits

    void OnChargeButtonActION();  // opens the shop
    void OnActionButton();        // claims the gift for the first purchase with money
    void OnInfoButtonClick();     // compares that gift with what is worn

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

    void InitialzedUI() { StartTask(Reload()); }         // call it after a purchase
    void InitGiftDiaEachAlarm() { needsRedraw = true; }  // call it after diamonds or points have changed
    void Show() override;                                // opens the tab that was chosen last
    void Redraw() override;

protected:
    void OnFirstChargeRewardClaimed() override { ActiveScreen::OnBack(); }  // the tab has nothing left to show

private:
    static inline int lastShownTab = 0;
};

class LevelUpRewardPopUpScreen : public ObtainScreen {
public:
    void Show() override;
    void OnLevelButtonActionConfirm();

private:
    bool isClaiming = false;
};
