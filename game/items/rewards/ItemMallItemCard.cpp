#include "game/items/rewards/ItemMallItemCard.h"

#include "engine/ui/Graphics.h"
#include "game/battle/results/DropItem.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/core/text/Units.h"
#include "game/items/rewards/Reward.h"

FIELDS(ItemMallItemCard, Component, selected, back, doubleImage, itemImage, itemNameText, itemCount, owner, itemId)

void ItemMallItemCard::SetInformationCardWithoutUpdate(int type, const std::string& name, int count, int level) {
    constexpr int firstTierLevel = 75;
    constexpr int lastTierLevel = 119;
    constexpr int levelBelowTiers = 70;
    constexpr int levelsPerTier = 5;
    constexpr int accessory = 6, costume = 8;  // these kinds have no picture bundle of their own
    inventoryType = type;
    int pictured = type;
    if (type == accessory) pictured = DropItem::Consumable;
    if (type == costume) pictured = DropItem::Armor;
    itemImage->sprite = Sprites::Find(DropItem::Bundle(pictured), name);
    bool isPiece = type == DropItem::Weapon || type == DropItem::Armor;
    if (isPiece && level >= firstTierLevel && level <= lastTierLevel)
        itemNameText->text = TierText((level - levelBelowTiers) / levelsPerTier);
    else
        itemNameText->text = isPiece ? Localization::LocalizeItemName(name) : Localization::Localize(name);
    bool counts = type == DropItem::Material || count > 1;
    itemCount->text = counts ? "x" + GameFormulas::DamageViewTypeNotColor(count) : "";
    LayFaceDown();
}

void ItemMallItemCard::Show(const Reward& reward) {
    inventoryType = reward.kind;
    reward.Show(*node->GetInChildren<ItemSlot>(true));
    itemNameText->text = reward.Words();
    LayFaceDown();
}

const std::string& ItemMallItemCard::CardOwner() const { return owner->text; }
void ItemMallItemCard::SelectCard(bool isSelected, const std::string& name) {
    selected->SetActive(isSelected);
    owner->text = name;
}
void ItemMallItemCard::LayFaceDown() {
    SelectCard(false, "");  // no player has picked it yet
    isOpen = false;
    back->SetActive(true);
    if (doubleImage) doubleImage->SetActive(false);
}

bool ItemMallItemCard::Open(bool withSound) {
    using namespace GameInformation;
    bool isDoubled = forestType == ForestType::TEMPLE && IsSelected() && hasCooperativePackage;
    if (doubleImage && isDoubled) doubleImage->SetActive(true);
    if (isOpen) return false;
    isOpen = true;
    if (withSound)
        SoundManager::PlaySFX(inventoryType == ItemSlot::Companion ? AudioNames::CARD_SPINS : AudioNames::CARD_TURNS);
    if (node->Active())
        StartTask(Turn());
    else
        back->SetActive(false);
    return true;
}
Task ItemMallItemCard::Turn() {
    constexpr int frames = 6;
    for (int i = -frames; i <= frames; i++) {
        if (i == 0) back->SetActive(false);
        node->SetLocalScale({std::max(std::abs(float(i)) / frames, .05f), 1, 1});
        co_await NextFrame();
    }
}
