// A new accessory of a high grade inherits what one of the grade below had reached, for diamonds.
#pragma once
#include "game/items/accessories/AccessoryWork.h"
#include "game/items/reforge/Succession.h"

class AccessoryDemise : public Succession<AccessoryWork> {
public:
    BagMark MarkOf(const Thing& thing) const override;

protected:
    std::string Unfit(const AccessoryItem& one) const override;
    std::string WhyNotFrom(const Thing& main, const Thing& old) const override;
    List<ItemViewer::Block> Blocks() const override;
    Plan MakePlan(const Thing& main) const override;
    Task Carry(Thing main) override;
};
