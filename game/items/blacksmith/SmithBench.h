// A smith's panel about one weapon or armour piece. That is chosen in the bag beside it, then what is used up for it.
#pragma once
#include "game/items/blacksmith/ThingBench.h"

class UpgradeSlot;
class BlackSmithTutorial;

class SmithBench : public ThingBench {
public:
    Ref<UpgradeSlot> upgradeSlotItem;
    Ref<Text> messageLabel, goldValue, beforeValueLabel, afterValueLabel;
    Ref<Node> work;  // all that is shown once a piece lies there
    Ref<Button> startButton;
    Ref<BlackSmithTutorial> tutorialPanel;  // points at what is next

    void Show() override;                    // with the bag
    bool Take(const Thing& thing) override;  // beside the first, what is used up for it
    BagMark BagMarkFor(const Thing& thing) const override;
    bool Refuses(const Thing& thing) const override;
    int Tabs() const override;
    void Redraw() override;
    void OnFirstFrame() override;
    void OnStartButtonClick();
    void SetBackground() {}  // who opens it without the bag asks for a ground; the bag comes with one
    static bool HasGems(const EquipmentItem& piece);

protected:
    void ClearMain() override;                            // and all that was chosen for it
    virtual void ToggleMaterial(const Thing& thing) = 0;  // again: takes it away
    virtual bool IsMaterial(const Thing& thing) const = 0;
    virtual bool CanBeMaterial(const Thing& thing) const = 0;  // for what lies there
    virtual void ClearMaterials() = 0;
    virtual const char* Nothing() const { return "Select Item to Upgrade"; }  // the hint while nothing lies there
    virtual const char* WhatIsMissing() const = 0;                            // none: it can begin
    virtual const char* StartRefusalText(const char* missing) const {
        return missing;
    }                                                    // said to who begins nevertheless
    virtual bool OfferMissingStones() { return false; }  // there are too few: leads to more
    virtual void Draw(const Thing& main) = 0;            // and sets `price`
    virtual Task Begin() = 0;
    void ShowGain(const Thing& before, const Thing& after);

    std::int64_t price = 0;
};

// The marker on the control that is next, while a kind of work is new to the player. Still during the guides.
class BlackSmithTutorial : public Component {
public:
    Ref<Node> emphaObj;
    bool isStart = false;
    void SettingObj(float position_x, float position_y, float scale, bool active);
    void PointAt(Ref<Node> control);  // none hides it
    void SetActive(bool active);
    bool ActivityObj() const { return emphaObj->ActiveSelf(); }
    void OnFirstFrame() override;
};
