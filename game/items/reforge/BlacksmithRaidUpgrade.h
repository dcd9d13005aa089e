// Makes raid pieces out of the best ordinary ones, or upgrades them with materials that raid bosses leave.
#pragma once
#include "game/items/reforge/GreatWork.h"

class BlacksmithRaidUpgrade : public GreatWork {
public:
    Ref<Text> headerText, startButtonText;
    Ref<Node> infoWindow;
    Ref<Button> materialChangeBtn;
    Ref<MaterialItemSlot> otherSlot;  // the other material, if the piece can be made with either of two

    bool IsCreate() const { return isCreate; }
    void SetIsCreate(bool create);
    void OnInfoButtonClick();
    void ChangePair();  // changes to the other material
    void Redraw() override;

protected:
    std::string WhyRefused(const Thing& thing) const override;
    std::string WhyPieceRefused(const EquipmentItem& piece) const override;
    bool IsListed(const EquipmentItem& piece) const override;  // only pieces that something can be made of
    std::string TextWithoutThing() const override { return "No equipment is registered."; }
    std::string Hint() const override;
    WorkPreview PreviewWork(const Thing& main) const override;
    void Chosen(const Thing&) override { pairChanges = 0; }
    void Begin() override;
    Task CarryOutWork(Thing main) override;

private:
    List<const struct CreateRaidEquipInfo*> Pairs(const EquipmentItem& piece) const;
    WorkPreview PreviewCreation(const Thing& main) const;
    WorkPreview PreviewUpgrade(const Thing& main) const;
    static WorkPreview CostsOf(const struct UpgradeRaidEquipInfo& work);
    bool isCreate = true;
    int pairChanges = 0;  // how often the player has changed the pair; after the last one comes the first again
};
