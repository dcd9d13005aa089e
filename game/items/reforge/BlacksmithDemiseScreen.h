// A raid piece inherits the upgrades of one that is five levels below it, for diamonds.
#pragma once
#include "game/items/reforge/Succession.h"

class BlacksmithDemiseScreen : public Succession<GreatWork> {
public:
    static const char* WhyCannotInherit(const EquipmentItem& piece);  // null: the piece can inherit

    BagItemMark BagItemMarkFor(const Thing& thing) const override;

protected:
    std::string WhyPieceRefused(const EquipmentItem& piece) const override {
        return EmptyIfNull(WhyCannotInherit(piece));
    }
    bool IsListed(const EquipmentItem& piece) const override;
    std::string WhyCannotInheritFrom(const Thing& heir, const Thing& older) const override;
    List<ItemViewer::Block> Blocks() const override;
    WorkPreview PreviewWork(const Thing& main) const override;
    Task CarryOutWork(Thing main) override;

private:
    bool Fits(const Thing& main, const Thing& material) const;
};
