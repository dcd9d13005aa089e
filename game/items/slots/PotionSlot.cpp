#include "game/items/slots/PotionSlot.h"

#include "engine/core/Time.h"
#include "engine/ui/Graphics.h"
#include "game/battle/hud/Potions.h"
#include "game/core/state/Stats.h"

FIELDS(PotionSlot, Control, potionIconSprite, potionCooldownSprite, potionAmountLabel)

void PotionSlot::SetPotion(const PotionSlotData& potion) {
    bool equipped = potion.potionSlotStatus == PotionSlotData::SlotStatus::EQUIPPED;
    potionSlotData = potion;
    potionIconSprite->sprite = equipped ? Sprites::Find("itemitembundle", potion.itemData->itemName) : Sprite();
    potionIconSprite->color = equipped ? White : Color{0, 0, 0, 0};
    potionAmountLabel->text = equipped ? "x" + std::to_string(potion.itemData->itemCount) : "";
}

template <class Amount>
void PotionSlot::Drink(int kind, Amount& amount, Amount maxAmount) {
    Item& potion = *potionSlotData.itemData;
    if (cdTimer > 0 || potion.itemCount <= 0 || amount >= maxAmount) return;
    potion.SetCount(potion.itemCount - 1);
    amount = Amount(std::min<double>(maxAmount, amount + Potions::Gives(kind, potion.itemName)));
    cdTimer = MAX_TIMER;
    if (onPotionUsed) onPotionUsed();
}

void PotionSlot::OnClick(Pointer&) {
    if (potionSlotData.potionSlotStatus != PotionSlotData::SlotStatus::EQUIPPED) return;
    using enum Item::EffectType;
    constexpr int health = 0, mana = 1;
    if (potionSlotData.itemData->effectType == HPREGEN) Drink(health, GameInformation::CurHp, GameInformation::MaxHp);
    if (potionSlotData.itemData->effectType == MPREGEN) Drink(mana, GameInformation::CurMp, GameInformation::MaxMp);
    if (onTapped) onTapped();
}

void PotionSlot::OnFrame() {
    cdTimer = std::max(0.f, cdTimer - float(Time::delta));
    potionCooldownSprite->SetFillAmount(cdTimer / MAX_TIMER);
}
