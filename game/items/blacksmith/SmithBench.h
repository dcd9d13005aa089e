// Base of the smith's panels that work on one weapon or armour piece. The player taps the piece in the bag beside it,
// and then the materials.
#pragma once
#include "game/items/blacksmith/ThingBench.h"

class UpgradeSlot;
class BlackSmithTutorial;

class SmithBench : public ThingBench {
public:
    Ref<UpgradeSlot> upgradeSlotItem;
    Ref<Text> messageLabel, goldValue, beforeValueLabel, afterValueLabel;
    Ref<Node> work;  // shown only while a piece is chosen
    Ref<Button> startButton;
    Ref<BlackSmithTutorial> tutorialPanel;  // points at the next button

    void Show() override;                    // also opens the bag
    bool Take(const Thing& thing) override;  // the first thing is worked on, the next ones are its materials
    BagItemMark BagItemMarkFor(const Thing& thing) const override;
    bool IsUnusable(const Thing& thing) const override;
    int Tabs() const override;
    void Redraw() override;
    void OnFirstFrame() override;
    void OnStartButtonClick();
    // The village calls it after it has opened this panel directly. Nothing to do: `Show` opens the bag, which has a
    // background.
    void SetBackground() {}
    static bool HasGems(const EquipmentItem& piece);

protected:
    void ClearMainThing() override;                       // also clears the materials
    virtual void ToggleMaterial(const Thing& thing) = 0;  // adds the thing to the materials, or takes it away again
    virtual bool IsMaterial(const Thing& thing) const = 0;
    virtual bool CanBeMaterial(const Thing& thing) const = 0;  // true: the thing can be used up for the chosen piece
    virtual void ClearMaterials() = 0;
    virtual const char* TextWithoutThing() const {
        return "Select Item to Upgrade";
    }                                                                  // the hint while no piece is chosen
    virtual const char* WhatIsMissing() const = 0;                     // nullptr: the work can start
    virtual const char* StartRefusalText(const char* missing) const {  // what the player reads if the start is refused
        return missing;
    }
    virtual bool OfferMissingStones() { return false; }  // true: stones are missing, and a way to get them was opened
    virtual void Draw(const Thing& main) = 0;            // draws the panel for the chosen piece, and sets `price`
    virtual Task Begin() = 0;
    void ShowStrengthBeforeAndAfter(const Thing& before, const Thing& after);

    std::int64_t price = 0;
};

// A marker that points at the next control while a kind of work is new to the player. It does nothing during the
// tutorial.
class BlackSmithTutorial : public Component {
public:
    Ref<Node> emphaObj;
    bool isStart = false;
    void SettingObj(float position_x, float position_y, float scale, bool active);
    void PointAt(Ref<Node> control);  // an empty Ref hides the marker
    void SetActive(bool active);
    bool ActivityObj() const { return emphaObj->IsActiveIgnoringParents(); }
    void OnFirstFrame() override;
};
