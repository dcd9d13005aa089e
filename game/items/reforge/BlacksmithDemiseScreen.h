// A raid piece inherits the upgrades of one that is five levels below it, for diamonds.
#pragma once
#include "game/items/reforge/GreatWork.h"

class BlacksmithDemiseScreen : public GreatWork {
public:
    Ref<MaterialSlot> materialSlot;
    Ref<Node> optionHelpBox;

    bool Take(const Thing& thing) override;
    BagMark MarkOf(const Thing& thing) const override;
    void OnMaterialClick();
    void OnHelpBoxClick(bool open);
    void OnMainClick() override;
    void Redraw() override;

protected:
    std::string Refusal(const EquipmentItem& piece) const override;
    List<ItemViewer::Block> Blocks() const override;
    std::string Nothing() const override { return "No item selected."; }
    Plan MakePlan(const Thing& main) const override;
    Task Carry(Thing main) override;

private:
    bool Fits(const Thing& main, const Thing& material) const;
    Thing Material() const { return material ? Thing::Find(kind, material) : Thing(); }
    int material = 0;
};
