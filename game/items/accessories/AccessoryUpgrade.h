// Upgrades accessories: up to Unique by using up others, above that with charms. A try with a charm can fail and
// destroy the accessory.
#pragma once
#include "game/core/state/Tutorial.h"
#include "game/items/accessories/AccessoryWork.h"

class AccessoryUpgrade : public AccessoryWork {
public:
    static const char* WhyCannotUpgrade(const AccessoryItem& accessory);  // nullptr: it can be upgraded

    Ref<Node> normalPart, ultimatePart, shieldMark, EnrollmentButton;
    List<Ref<ItemSlot>> materialSlots;
    Ref<Image> expBar;
    Ref<Text> expText;
    List<Ref<MaterialItemSlot>> charmSlots;
    List<Ref<Node>> charmMarks;
    Ref<MaterialItemSlot> shieldSlot;

    // Takes first the accessory to upgrade, then those to use up; also charms and the shield.
    bool Take(const Thing& thing) override;
    BagItemMark BagItemMarkFor(const Thing& thing) const override;
    int Tabs() const override;
    void OnMainClick() override;
    // Chooses materials: spare accessories without upgrades. Asks before it takes better ones.
    void OnEnrollmentButtonClick();
    void ChooseCharm(int index);
    void OnUpgradeShieldItemClick();
    void Redraw() override;

protected:
    std::string WhyRefused(const Thing& thing) const override {
        return EmptyIfNull(WhyCannotUpgrade(*thing.accessoryData));
    }
    bool* Guide() const override;
    int TutorialId() const override { return IsUltimate(Main()) ? 11 : 9; }
    void Chosen(const Thing&) override { ReportTutorialStep(); }
    List<ItemViewer::Block> Blocks() const override;
    Ref<Node> Help() const override;
    WorkPreview PreviewWork(const Thing& main) const override;
    void Begin() override;
    Task CarryOutWork(Thing main) override;

private:
    bool CanBeUsedUp(const Thing& thing) const;
    List<Thing> SpareAccessories() const;             // not worn, and not the best for its place
    int Experience(const AccessoryItem& main) const;  // of the accessory and the chosen materials together
    bool NeedsNoMoreMaterials() const;                // the chosen ones lead to the highest level, or it takes none
    float Progress() const;                           // towards the next level, with the chosen materials: 0 to 1
    bool TakeCharmOrShield(int material);
    void ToggleMaterial(const Thing& thing);  // asks first if the accessory is valuable
    void AddMaterial(const Thing& thing);     // ignored if no more materials are needed
    void DrawMaterials();
    void DrawCharmsAndShield();
    void OfferBetterMaterials(List<Thing> candidates);
    void SayWhyNoneIsChosen() const;
    WorkPreview PreviewUsualUpgrade(const Thing& main) const;
    WorkPreview PreviewUltimateUpgrade(const Thing& main) const;
    Task ShowUpgraded(const Thing& before, bool isFirstTime);
    struct Request UltimateRequest(const Thing& main) const;
    struct Request UsualRequest(const Thing& main) const;
    void SetShield();
    void StartUpgrade();
    List<int> materials;
    int charm = 0;
    bool hasShield = false;
};
