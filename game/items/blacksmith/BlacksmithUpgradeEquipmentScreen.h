// Upgrades a weapon with up to five other weapons, or armour with other armour. Each material is used up for one try,
// with a chance of its own.
#pragma once
#include "game/items/blacksmith/SmithBench.h"

class MaterialSlot;

class BlacksmithUpgradeEquipmentScreen : public SmithBench {
public:
    static const char* WhyCannotUpgrade(const EquipmentItem& piece);  // nullptr: it can be upgraded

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
    std::string WhyRefused(const Thing& thing) const override { return EmptyIfNull(WhyCannotUpgrade(*thing.Piece())); }
    void ToggleMaterial(const Thing& thing) override;
    bool IsMaterial(const Thing& thing) const override { return materials.Contains(thing.Id()); }
    bool CanBeMaterial(const Thing& thing) const override;
    void ClearMaterials() override { materials.clear(); }
    const char* WhatIsMissing() const override;
    const char* StartRefusalText(const char* missing) const override {
        return Main() ? "Select Material equipment" : missing;
    }
    void Draw(const Thing& main) override;
    Task Begin() override;

private:
    List<Thing> Others() const;      // all pieces that can be used up
    List<Thing> Candidates() const;  // those of them that the player would not rather wear
    List<Thing> SortByUsefulness(List<Thing> candidates) const;
    void Add(List<Thing> things);  // asks first if one has a high grade, upgrades or gems
    void AddWithoutAsking(const List<Thing>& things);
    // Returns a text such as "[High Grade] [Upgraded]" if some of the things are valuable, else "".
    std::string WhyTooGoodToUseUp(const List<Thing>& things) const;
    std::int64_t MaxTotalPriceFrom(int upgradeLevel, int firstMaterial) const;  // the highest possible total
    struct Result ApplyAttempt(const Thing& piece, const JSONNode& results, int attempt) const;
    Task ShowAttemptResults(Thing piece, JSONNode results, bool isFirstUpgrade);
    List<int> materials;
};
