// One of the two potions at hand: a tap drinks it.
#pragma once
#include "engine/ui/Control.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"

class PotionSlot : public Control {
public:
    static constexpr float MAX_TIMER = 3;  // seconds between two of a kind

    Ref<Image> potionIconSprite, potionCooldownSprite;
    Ref<Text> potionAmountLabel;
    PotionSlotData potionSlotData;

    void SetPotion(const PotionSlotData& potion);
    static inline std::function<void()> onTapped;      // shows health, mana and what is left
    static inline std::function<void()> onPotionUsed;  // saves what is left

    int HandledEvents() const override { return Down | Click; }
    void OnClick(Pointer&) override;
    void OnFrame() override;

private:
    template <class Amount>
    void Drink(int kind, Amount& amount, Amount maxAmount);
    float cdTimer = 0;
};
