// Gives a fully upgraded piece its next star and uses up a copy of it. From three stars on ("limit break") it also
// takes a stone. With a normal stone the try can fail, with a special one it cannot. If it fails, a shield saves the
// copy.
#pragma once
#include "game/items/blacksmith/SmithBench.h"

class MaterialItemSlot;
class MaterialSlot;

class BlacksmithAdvanceScreen : public SmithBench {
public:
    static const char* WhyCannotAddStar(const EquipmentItem& piece);  // nullptr: it can get a star

    Ref<MaterialSlot> materialSlotItem;  // the copy that is used up
    Ref<UpgradeSlot> inventorySlotItem;  // the piece with its next star
    Ref<Node> MaterialPlusObj, limitBreakParts, shieldCheck;
    // The slots of the chosen stone, of the other stone, and of the shield.
    Ref<MaterialItemSlot> firstItemSlot, secondItemSlot, shieldRequirement;
    Ref<Text> successPercentText;

    void OnCreated() override;
    void OnClickMaterialChangeButton();
    void OnClickEquipmetFragmentSlot();  // leads to where the chosen stone is bought or made
    void OnClickShield();
    void OnClickShowMaterialAddWindow();

protected:
    std::string WhyRefused(const Thing& thing) const override { return EmptyIfNull(WhyCannotAddStar(*thing.Piece())); }
    void ToggleMaterial(const Thing& thing) override;
    bool IsMaterial(const Thing& thing) const override { return thing.Id() == copy; }
    void ClearMaterials() override;
    const char* TextWithoutThing() const override { return "Select Equipment to Limit Break"; }
    const char* WhatIsMissing() const override;
    const char* StartRefusalText(const char*) const override { return "Insufficient Requirements."; }
    bool OfferMissingStones() override;
    void Draw(const Thing& main) override;
    Task Begin() override;

private:
    bool IsCopyOfMainPiece(const Thing& thing) const;
    bool CanBeMaterial(const Thing& thing) const override { return IsCopyOfMainPiece(thing) && !thing.IsWorn(); }
    bool IsLimitBreak() const;  // the next star also takes a stone
    void PreparePreview(const Thing& main);
    void DrawLimitBreak(const Thing& main);
    Task LoadPreview();
    void BuySpecialStone();
    void PrepareNextTry(const Thing& piece, bool wasShielded);

    // `copy`: the id of the copy that is used up, or 0; `materialType`: 1 special stone, 0 normal stone
    int copy = 0, materialType = 1;
    bool isShieldAMaterial = false;
    Thing preview;
};
