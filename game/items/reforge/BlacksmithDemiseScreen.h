// A raid piece inherits the upgrades of one that is five levels below it, for diamonds.
#pragma once
#include "game/items/reforge/Succession.h"

class BlacksmithDemiseScreen : public Succession<GreatWork> {
public:
    static const char* Unfit(const EquipmentItem& piece);  // none: it can be worked on

    BagMark MarkOf(const Thing& thing) const override;

protected:
    std::string Refusal(const EquipmentItem& piece) const override { return Said(Unfit(piece)); }
    bool Lists(const EquipmentItem& piece) const override;
    std::string WhyNotFrom(const Thing& heir, const Thing& older) const override;
    List<ItemViewer::Block> Blocks() const override;
    Plan MakePlan(const Thing& main) const override;
    Task Carry(Thing main) override;

private:
    bool Fits(const Thing& main, const Thing& material) const;
};
