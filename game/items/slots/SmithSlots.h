// Cells on a smith's panel: for the piece that is worked on, with its strength and its gems, and for the materials that
// the work uses up.
#pragma once
#include "game/items/slots/ItemSlot.h"

class UpgradeSlot : public ItemSlot {
public:
    Ref<Text> strengthText;                  // attack or defence
    List<Ref<Text>> bonusNames, bonusStats;  // a line for each gem

    void Show(const Thing& thing) override;
    void OpenBag() const;  // opens the bag at the tab for things of this kind

    static std::string Strength(const Thing& thing, bool withGems = false);  // attack as "120~150", or the defence
    static std::string GetStatAttribute(int bonus);  // name of a gem's bonus, as a key for translation
};

class MaterialSlot : public UpgradeSlot {};

// A material with "owned/needed", grey and red while there is too little; a tap then tells where to get it.
class MaterialItemSlot : public ItemSlot {
public:
    Ref<Text> nameText;

    void Need(int material, std::string_view name, int count);  // `material` is a `material_EquipmentID`
    void Reset();
    bool HasEnough() const { return owned >= needed; }
    int EquipmentId() const { return equipmentId; }
    int RequireCount() const { return needed; }
    int UseCount() const { return owned; }

    int HandledEvents() const override { return OnClickEvent || !HasEnough() ? Down | Click : 0; }
    void OnClick(Pointer& pointer) override;

private:
    std::string name;
    int equipmentId = 0, needed = 0, owned = 0;
};

// Tells which of the stones for fusion and ascension the material is: from 1, the shard, to 5, the ultimate one.
// Returns 0 for any other material.
int FusionStoneType(int material);
