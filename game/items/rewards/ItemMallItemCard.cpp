#include "game/items/rewards/ItemMallItemCard.h"

#include "engine/ui/Graphics.h"
#include "game/battle/stage/DropItem.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/rewards/Reward.h"

FIELDS(ItemMallItemCard, Component, selected, back, itemImage, itemNameText, itemCount, owner, itemId)

void ItemMallItemCard::SetInformationCardWithoutUpdate(int type, const std::string& name, int count) {
    constexpr int accessory = 6, costume = 8;  // have no bundle of their own
    inventoryType = type;
    int pictured = type == accessory ? int(DropItem::Consumable) : type == costume ? int(DropItem::Armor) : type;
    itemImage->sprite = Sprites::Find(DropItem::Bundle(pictured), name);
    bool isPiece = type == DropItem::Weapon || type == DropItem::Armor;
    itemNameText->text = isPiece ? Localization::LocalizeItemName(name) : Localization::Localize(name);
    bool counts = type == DropItem::Material || count > 1;
    itemCount->text = counts ? "x" + GameFormulas::DamageViewTypeNotColor(count) : "";
    SelectCard(false, "");
    back->SetActive(true);
}

void ItemMallItemCard::Show(const Reward& reward) {
    inventoryType = reward.kind;
    reward.Show(*node->GetInChildren<ItemSlot>(true));
    itemNameText->text = reward.Words();
    SelectCard(false, "");
    back->SetActive(true);
}

const std::string& ItemMallItemCard::CardOwner() const { return owner->text; }
void ItemMallItemCard::SelectCard(bool isSelected, const std::string& name) {
    selected->SetActive(isSelected);
    owner->text = name;
}
void ItemMallItemCard::Open(bool sound) {
    if (!back->ActiveSelf()) return;
    if (sound) SoundManager::PlaySFX("Card animation_Sound");
    back->SetActive(false);
}
