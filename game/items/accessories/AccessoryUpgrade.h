// Accessories grow: up to Unique by others that are used up, above that by charms, which may break them.
#pragma once
#include "game/core/state/Tutorial.h"
#include "game/items/accessories/AccessoryWork.h"

class AccessoryUpgrade : public AccessoryWork {
public:
    static const char* WhyUnfit(const AccessoryItem& accessory);  // none: it can be worked on

    Ref<Node> normalPart, ultimatePart, shieldMark, EnrollmentButton;
    List<Ref<ItemSlot>> materialSlots;
    Ref<Image> expBar;
    Ref<Text> expText;
    List<Ref<MaterialItemSlot>> charmSlots;
    List<Ref<Node>> charmMarks;
    Ref<MaterialItemSlot> shieldSlot;

    bool Take(const Thing& thing) override;  // the first is worked on, others are used up for it; charms and the shield
    BagMark BagMarkFor(const Thing& thing) const override;
    int Tabs() const override;
    void OnMainClick() override;
    void OnEnrollmentButtonClick();  // chooses by itself, plain ones only
    void ChooseCharm(int index);
    void OnUpgradeShieldItemClick();
    void Redraw() override;

protected:
    std::string WhyRefused(const Thing& thing) const override { return OrEmpty(WhyUnfit(*thing.accessoryData)); }
    bool* Guide() const override;
    int TutorialId() const override { return IsUltimate(Main()) ? 11 : 9; }
    void Chosen(const Thing&) override { ReportTutorial(); }
    List<ItemViewer::Block> Blocks() const override;
    Ref<Node> Help() const override;
    WorkPreview PreviewWork(const Thing& main) const override;
    void Begin() override;
    Task CarryOut(Thing main) override;

private:
    bool CanUseUp(const Thing& thing) const;
    List<Thing> SpareAccessories() const;             // what can be used up without being missed
    int Experience(const AccessoryItem& main) const;  // with what is used up
    bool WillReachMaxLevel() const;                   // for the last level
    float Progress() const;                           // in the level that it will have
    void Add(const Thing& thing);
    void SetShield();
    void Go();
    List<int> materials;
    int charm = 0;
    bool hasShield = false;
};
