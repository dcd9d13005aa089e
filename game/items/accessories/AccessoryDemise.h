// Succession of accessories: a new accessory of grade Myth or higher takes over the upgrades of one that is a grade
// lower, less three levels. This costs diamonds and uses up the lower one.
#pragma once
#include "game/items/accessories/AccessoryWork.h"
#include "game/items/reforge/Succession.h"

class AccessoryDemise : public Succession<AccessoryWork> {
public:
    static const char* WhyCannotInherit(const AccessoryItem& accessory);  // nullptr: it can inherit

    BagItemMark BagItemMarkFor(const Thing& thing) const override;

protected:
    std::string WhyRefused(const Thing& thing) const override {
        return EmptyIfNull(WhyCannotInherit(*thing.accessoryData));
    }
    std::string WhyCannotInheritFrom(const Thing& heir, const Thing& older) const override;
    List<ItemViewer::Block> Blocks() const override;
    WorkPreview PreviewWork(const Thing& main) const override;
    Task CarryOutWork(Thing main) override;
};
