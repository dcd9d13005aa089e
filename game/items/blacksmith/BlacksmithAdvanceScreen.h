// Gives a fully upgraded piece its next star, for a copy of it. From three stars on that also takes a stone, and luck
// unless the stone is a special one; a shield saves the copy.
#pragma once
#include "game/items/blacksmith/SmithBench.h"

class MaterialItemSlot;
class MaterialSlot;

class BlacksmithAdvanceScreen : public SmithBench {
public:
    static const char* WhyUnfit(const EquipmentItem& piece);  // none: it can be worked on

    Ref<MaterialSlot> materialSlotItem;  // the copy
    Ref<UpgradeSlot> inventorySlotItem;  // what comes out
    Ref<Node> MaterialPlusObj, limitBreakParts, shieldCheck;
    Ref<MaterialItemSlot> firstItemSlot, secondItemSlot, shieldRequirement;  // the stone, the other one
    Ref<Text> successPercentText;

    void OnCreated() override;
    void OnClickMaterialChangeButton();
    void OnClickEquipmetFragmentSlot();  // what leads to the stone
    void OnClickShield();
    void OnClickShowMaterialAddWindow();

protected:
    std::string WhyRefused(const Thing& thing) const override { return OrEmpty(WhyUnfit(*thing.Piece())); }
    void ToggleMaterial(const Thing& thing) override;
    bool IsMaterial(const Thing& thing) const override { return thing.Id() == copy; }
    void ClearMaterials() override;
    const char* Nothing() const override { return "Select Equipment to Limit Break"; }
    const char* WhatIsMissing() const override;
    const char* StartRefusalText(const char*) const override { return "Insufficient Requirements."; }
    bool OfferMissingStones() override;
    void Draw(const Thing& main) override;
    Task Begin() override;

private:
    bool IsCopy(const Thing& thing) const;
    bool CanBeMaterial(const Thing& thing) const override { return IsCopy(thing) && !thing.IsWorn(); }
    bool IsLimitBreak() const;  // by luck and with a stone
    Task LoadPreview();
    void BuySpecialStone();

    int copy = 0, materialType = 1;  // 1 the special stone, 0 the normal one
    bool isShieldAMaterial = false;
    Thing preview;
};
