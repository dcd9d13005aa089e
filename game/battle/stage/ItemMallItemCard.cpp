#include "game/battle/stage/ItemMallItemCard.h"

#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"

FIELDS(ItemMallItemCard, Component, selected, back, owner, itemId)

void ItemMallItemCard::SelectCard(bool isSelected, const std::string& name) {
    selected->SetActive(isSelected);
    owner->text = name;
}
void ItemMallItemCard::Open(bool sound) {
    if (!back->ActiveSelf()) return;
    if (sound) SoundManager::PlaySFX("Card animation_Sound");
    back->SetActive(false);
}
