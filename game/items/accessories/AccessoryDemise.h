// A new accessory of a high grade inherits what one of the grade below had reached, for diamonds.
#pragma once
#include "game/items/accessories/AccessoryWork.h"
#include "game/items/reforge/Succession.h"

class AccessoryDemise : public Succession<AccessoryWork> {
public:
    static const char* Unfit(const AccessoryItem& accessory);  // none: it can be worked on

    BagMark MarkOf(const Thing& thing) const override;

protected:
    std::string WhyNot(const Thing& thing) const override { return Said(Unfit(*thing.accessoryData)); }
    std::string WhyNotFrom(const Thing& heir, const Thing& older) const override;
    List<ItemViewer::Block> Blocks() const override;
    Plan MakePlan(const Thing& main) const override;
    Task Carry(Thing main) override;
};
