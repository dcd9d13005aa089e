// Makes a piece stronger by using up to five others of its kind, each with a chance of its own.
#pragma once
#include "game/items/blacksmith/SmithBench.h"

class MaterialSlot;

class BlacksmithUpgradeEquipmentScreen : public SmithBench {
public:
    static const char* Unfit(const EquipmentItem& piece);  // none: it can be worked on

    List<Ref<MaterialSlot>> materialSlotList;
    List<Ref<Text>> upgradePercentTextList;
    Ref<Button> autoButton, oneTouchButton;
    Ref<Text> itemNameLabel;

    void OnCreated() override;
    void Show() override;
    void OnDestroyed() override;
    void Redraw() override;
    void AutoSelectButtonClick();
    void OnOneTouchButtonClick();

protected:
    std::string WhyNot(const Thing& thing) const override { return Said(Unfit(*thing.Piece())); }
    void TakeMaterial(const Thing& thing) override;
    bool IsMaterial(const Thing& thing) const override { return materials.Contains(thing.Id()); }
    bool CanBeUsed(const Thing& thing) const override;
    void ForgetMaterials() override { materials.clear(); }
    const char* WhatIsMissing() const override;
    const char* Refusal(const char* missing) const override { return Main() ? "Select Material equipment" : missing; }
    void Draw(const Thing& main) override;
    Task Begin() override;

private:
    List<Thing> Others() const;      // what can be used up...
    List<Thing> Candidates() const;  // ...without being missed
    List<Thing> Best(List<Thing> candidates) const;
    void Add(List<Thing> things);                         // after a question, if one of them is worth more than usual
    std::int64_t PriceFrom(int upgradeLevel, int firstMaterial) const;  // of the materials from the next one on
    Task ShowTries(Thing piece, JSONNode results, bool isFirstUpgrade);
    List<int> materials;
};
