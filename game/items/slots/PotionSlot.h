// One of the village's two potion buttons: a tap drinks a potion.
#pragma once
#include "engine/ui/Control.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"

class PotionSlot : public Control {
public:
    static constexpr float MAX_TIMER = 3;  // seconds until the next potion can be drunk here

    Ref<Image> potionIconSprite, potionCooldownSprite;
    Ref<Text> potionAmountLabel;
    PotionSlotData potionSlotData;

    void SetPotion(const PotionSlotData& potion);
    static inline std::function<void()> onTapped;  // called after a tap; the village redraws health, mana and potions
    // called after a potion was drunk; the village tells the server how many are left
    static inline std::function<void()> onPotionUsed;

    int HandledEvents() const override { return Down | Click; }
    void OnClick(Pointer&) override;
    void OnFrame() override;

private:
    template <class Amount>
    void Drink(int kind, Amount& amount, Amount maxAmount);
    float cdTimer = 0;
};
