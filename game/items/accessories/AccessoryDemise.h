// A new accessory of a high grade inherits what one of the grade below had reached, for diamonds.
#pragma once
#include "game/items/accessories/AccessoryWork.h"

class AccessoryDemise : public AccessoryWork {
public:
    Ref<MaterialSlot> materialSlot;
    Ref<Node> optionHelpBox;

    bool Take(const Thing& thing) override;
    BagMark MarkOf(const Thing& thing) const override;
    void OnMainClick() override;
    void OnMaterialClick();
    void OnHelpBoxClick(bool open);
    void Redraw() override;

protected:
    std::string Unfit(const AccessoryItem& one) const override;
    List<ItemViewer::Block> Blocks() const override;
    std::string Nothing() const override { return "No item selected."; }
    Plan MakePlan(const Thing& main) const override;
    Task Carry(Thing main) override;

private:
    std::string WhyNotInherited(const AccessoryItem& main, const Thing& other) const;
    Thing Material() const { return material ? Thing::Find(kind, material) : Thing(); }
    int material = 0;
};
