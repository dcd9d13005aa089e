#include "game/items/slots/ItemSlot.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/ui/CustomColor.h"

FIELDS(ItemSlot, Control, backgroundImage, itemImage, gradeImages, itemUpgradeText, itemCountText, itemLevelText,
       requiredLevelText, displayType)
FIELDS(ItemSlotForDim, ItemSlot, dimImage, dimLabel)
FIELDS(EventItemSlot, ItemSlot, frontImage, itemNameText, outOfSlotText)
FIELDS(CustomPopupItemSlot, Control, m_itemCount, m_itemName, m_itemSprite, m_itemTooltip)

constexpr Color alpha0{1, 1, 1, 0}, alpha1{1, 1, 1, 1};
constexpr int firstTierLevel = 71, lastPlainLevel = 74, lastTierLevel = 119;

static void Show(Ref<Text> label, const std::string& text, Color color = White) {
    if (!label) return;
    label->text = text, label->color = color;
    label->node->SetActive(!text.empty());
}
static void Show(Ref<Image> image, Sprite sprite) {
    if (!image) return;
    if (sprite) image->sprite = sprite;
    image->color = sprite ? alpha1 : alpha0;
}
static Sprite Resource(std::string_view name) { return Sprites::Find("renewuiresource", name); }

// --- Texts and stars

void ItemSlot::SetItemLevel(int level) {
    int old = std::exchange(itemLevel, level);
    if (level <= lastPlainLevel && old >= firstTierLevel) {
        if (requiredLevelText) requiredLevelText->node->SetActive(true);
        for (auto& star : gradeImages) star->sprite = Resource("star 01");
    } else if (level >= firstTierLevel && old <= lastPlainLevel && requiredLevelText)
        requiredLevelText->node->SetActive(false);
    if (level > lastTierLevel + 1) return;
    Show(itemLevelText, level < 1                 ? ""
                        : level <= lastPlainLevel ? "Lv. " + std::to_string(level)
                        : level <= lastTierLevel
                            ? Localization::Localize("Tier") + " " + std::to_string((level - 70) / 5)
                            : Format("{0} {1}", displayType == 1 ? "Raid" : "Mythic", 1));
}

void ItemSlot::SetRequiredLevel(int level) {
    requiredLevel = level;
    Show(requiredLevelText, level > 0 && itemLevel <= lastPlainLevel ? "ELv." + std::to_string(level) : "");
}

void ItemSlot::ShowStars(int count, bool hideOthers) {
    for (int i = 0; i < gradeImages.Count(); i++)
        if (i < count || hideOthers) gradeImages[i]->node->SetActive(i < count);
}

void ItemSlot::SetUpgradeLevel(int level) {
    upgradeLevel = level;
    if (itemLevel >= firstTierLevel && itemLevel <= 115) {
        for (int i = 0; i < gradeImages.Count(); i++)
            gradeImages[i]->sprite = Resource(i < level ? "star red" : "star 01");
        return;
    }
    if (itemLevel > 115 || itemLevel == 0) ShowStars(0, true);
    if (level >= 1 && maxUpgradeLevel == 0) {
        for (int i = 0; i < gradeImages.Count(); i++) gradeImages[i]->SetEnabled(i < level);
        if (itemUpgradeText) itemUpgradeText->node->SetActive(false);
    } else
        ShowUpgrade();
}
void ItemSlot::SetUltimateUpgradeLevel(int level) {
    upgradeLevel = level;
    ShowUpgrade();
}
void ItemSlot::ShowUpgrade() {
    if (upgradeLevel < 1)
        Show(itemUpgradeText, "");
    else if (upgradeLevel < maxUpgradeLevel)
        Show(itemUpgradeText, "+" + std::to_string(upgradeLevel));
    else
        Show(itemUpgradeText, "Max", CustomColor::red);
}

void ItemSlot::SetCurrentExp(int exp) {
    if (itemLevel < firstTierLevel) return;
    currentExp = exp;
    if (exp >= requiredExp)
        Show(itemUpgradeText, "Max", CustomColor::red);
    else
        Show(itemUpgradeText, exp < 1 ? "" : std::to_string(std::int64_t(exp) * 100 / requiredExp) + "%");
}

void ItemSlot::SetGrade(int grade) {
    if (itemGrade != int(ItemGrade::SEVENSTAR) && itemGrade == grade) return;
    itemGrade = grade;
    if (grade > 0 && grade < int(std::size(ItemString::itemBackground))) {
        Show(backgroundImage, Resource(ItemString::itemBackground[grade]));
        if (itemLevel >= 1) ShowStars(grade, itemLevel <= 70);
    } else {
        if (backgroundImage) backgroundImage->color = alpha0;
        ShowStars(0, true);
    }
}

void ItemSlot::SetItemCount(std::int64_t count) {
    itemCount = count;
    Show(itemCountText, count > 0 ? GameFormulas::DetailWindowDamageViewType(double(count), true) : "");
}

// --- Pictures

void ItemSlot::SetItemImage(int kind, std::string_view name, int chNum, int grade) {
    const char* armor = chNum == 0 ? "malearmoritembundle" : chNum == 1 ? "femalearmoritembundle" : nullptr;
    const char* bundle = nullptr;
    switch (kind) {
        case Weapon:
            bundle = "weaponbundle";
            break;
        case Armor:
            bundle = armor;
            break;
        case Companion:
            bundle = "peticonbundle";
            break;
        case Consumable:
        case Accessory:
            bundle = "itemitembundle";
            break;
        case Material:
            bundle = "materialbundle";
            break;
        case Costume:
            bundle = name.find("Head") == name.npos ? armor : "event";
            break;
        case Event:
            bundle = "event";
            break;
    }
    Sprite icon = bundle ? Sprites::Find(bundle, name) : Sprite();
    if (grade == -1) return SetItemImage(icon);
    std::string frame;
    if (kind == Accessory) {
        if (grade >= 0) frame = AccessoryItem::GetBackgroundString(AccessoryItem::AccessoryGrade(grade + 1));
    } else if (bundle) {
        bool fromOne = kind == Consumable || kind == Material || kind == Costume || kind == Event;
        if (fromOne) grade = std::max(grade, 1);
        if (grade >= 1 && grade <= 7) frame = ItemString::itemBackground[grade];
    }
    SetItemImage(icon, Resource(frame));
}
void ItemSlot::SetItemImage(Sprite icon) { Show(itemImage, icon); }
void ItemSlot::SetItemImage(Sprite icon, Sprite frame) {
    Show(itemImage, icon);
    Show(backgroundImage, frame);
}
void ItemSlot::SetItemImageAlpha(float alpha) { itemImage->color.a = alpha; }
void ItemSlot::SetBackgroundImageAlpha(float alpha) { backgroundImage->color.a = alpha; }

// --- Records

void ItemSlot::Begin(int kind, int slot) {
    if (inventoryType != kind) Clear();
    slotIndex = slot, inventoryType = kind;
}

void ItemSlot::SetEquipment(const EquipmentItem& item, int kind) {
    Begin(kind, item.slotIndex);
    inventoryId = item.itemID;
    SetItemLevel(item.itemLevel);
    SetRequiredLevel(item.requiredLevel);
    maxUpgradeLevel = item.itemMaxUpgradeLevel;
    bool plain = item.displayType == 0, higher = item.displayType >= 1 && item.displayType <= 4;
    if (plain)
        SetUpgradeLevel(item.itemUpgradeLevel);
    else if (higher)
        SetUltimateUpgradeLevel(item.itemUpgradeLevel);
    itemName = item.itemName;
    SetItemImage(kind, itemName, kind == Armor ? GameInformation::CharacterPlayer : 0);
    SetGrade(int(item.itemGrade));
    requiredExp = item.requiredExp;
    if (plain) SetCurrentExp(item.currentExp);
    itemCount = 0;
    itemStatus = item.itemStatus;
    if (!higher) return;
    bool epic = item.displayType >= 3;
    Show(itemLevelText, Format("{0} {1}",
                               epic                    ? "Epic"
                               : item.displayType == 2 ? "Mythic"
                                                       : "Raid",
                               (item.itemLevel - (epic ? 160 : 115)) / 5));
    ShowStars(0, true);
    if (backgroundImage) backgroundImage->sprite = Resource("ACCMYTH");
}
void ItemSlot::SetItem(const WeaponItem& item) { SetEquipment(item, Weapon); }
void ItemSlot::SetItem(const ArmorItem& item) {
    SetEquipment(item, Armor);
    subType = int(item.itemType);
}
void ItemSlot::SetItem(const MaterialItem& item) {
    Begin(Material, item.slotIndex);
    itemName = item.materialName;
    SetItemImage(Material, itemName);
    itemCount = item.materialCount;  // shown only where the caller sets it
}
void ItemSlot::SetItem(const AccessoryItem& item) {
    Begin(Accessory, item.slotIndex);
    inventoryId = item.InventoryID;
    itemName = item.ItemName;
    SetItemImage(Accessory, itemName);
    if (item.Grade != AccessoryItem::AccessoryGrade::None)
        Show(backgroundImage, Resource(AccessoryItem::GetBackgroundString(item.Grade)));
}
void ItemSlot::SetItem(const PetItem& item) {
    slotIndex = item.slotIndex, inventoryType = Companion, inventoryId = item.itemID;
    itemName = item.petName;
    SetItemImage(Companion, itemName);
    itemLevel = 1;
    SetGrade(int(item.petGrade));
    maxUpgradeLevel = item.petMaxStrengthenLevel;
    SetUpgradeLevel(item.petStrengthenLevel);
    itemStatus = item.petEquipStatusPVE;
    itemCount = 0;
    subType = int(item.petEquipStatusPVP);
}

void ItemSlot::Clear() {
    slotIndex = inventoryType = subType = inventoryId = -1;
    SetItemLevel(-1);
    SetRequiredLevel(-1);
    itemName.clear();
    SetUpgradeLevel(0);
    SetGrade(0);
    SetItemCount(0);
    for (auto& image : {backgroundImage, itemImage})
        if (image) image->color = alpha0;
    itemStatus = ItemStatus::EMPTY;
}

void ItemSlot::CopyData(const ItemSlot& source) {
    Clear();
    slotIndex = source.slotIndex, inventoryType = source.inventoryType;
    SetRequiredLevel(source.requiredLevel);
    SetItemLevel(source.itemLevel);
    maxUpgradeLevel = source.maxUpgradeLevel;
    SetUpgradeLevel(source.upgradeLevel);
    itemName = source.itemName;
    SetItemImage(source.itemImage->sprite, source.backgroundImage ? source.backgroundImage->sprite : Sprite());
    SetGrade(source.itemGrade);
    requiredExp = source.requiredExp;
    SetCurrentExp(source.currentExp);
    subType = source.subType, itemStatus = source.itemStatus, itemCount = source.itemCount;
}

Shared<ParentInventorySlotData> ItemSlot::GetItemData() const {
    auto at = [&](auto& bag) -> Shared<ParentInventorySlotData> {
        if (slotIndex < 0 || slotIndex >= bag.Count()) return {};
        return std::shared_ptr<ParentInventorySlotData>(bag[slotIndex]);
    };
    auto& bags = InventoryDataHandler::Instance();
    if (itemStatus != ItemStatus::EQUIPPED)
        return inventoryType == Material ? at(bags.materialInventorySlot)
               : inventoryType == Armor  ? at(bags.armorInventorySlot)
               : inventoryType == Weapon ? at(bags.weaponInventorySlot)
                                         : Shared<ParentInventorySlotData>();
    auto& worn = EquipmentDataHandlerVer2::Instance();
    if (inventoryType == Weapon) return std::shared_ptr<ParentInventorySlotData>(worn.weaponSlot.weaponItemData);
    if (inventoryType != Armor) return {};
    using Type = ArmorItem::ItemType;
    Shared<ArmorItem> piece = subType == int(Type::SHIRT)      ? worn.shirtSlot.shirtItemData
                              : subType == int(Type::PANTS)    ? worn.pantsSlot.pantsItemData
                              : subType == int(Type::GAUNTLET) ? worn.gauntletSlot.gauntletItemData
                              : subType == int(Type::SHOES)    ? worn.shoesSlot.shoesItemData
                                                               : Shared<ArmorItem>();
    return std::shared_ptr<ParentInventorySlotData>(piece);
}
Shared<PetItem> ItemSlot::GetPetItem() const {
    auto& companions = PetInventoryDataHandler::Instance().petInventorySlotArray;
    bool known = inventoryType == Companion && slotIndex >= 0 && slotIndex < companions.Count();
    return known ? companions[slotIndex] : Shared<PetItem>();
}

void ItemSlot::OnClick(Pointer&) {
    if (auto action = OnClickEvent) action();
}

// --- Its kinds

void ItemSlotForDim::SetDimLabelType(DimType type) {
    constexpr const char* keys[] = {"",       "SELECT.", "Main Material",      "Sub material", "Material",
                                    "Equip.", "",        "Unable to\\n select"};
    if (type == dimLabelType) return;
    dimLabelType = type;
    dimImage->SetEnabled(type != DimType::NONE);
    dimLabel->SetEnabled(type != DimType::NONE);
    dimLabel->text = Localization::Localize(keys[int(type)]);
}
void ItemSlotForDim::CopyData(const ItemSlot& source) {
    ItemSlot::CopyData(source);
    if (source.info == &classInfo<ItemSlotForDim>)
        SetDimLabelType(static_cast<const ItemSlotForDim&>(source).dimLabelType);
}
void ItemSlotForDim::Clear() {
    ItemSlot::Clear();
    SetDimLabelType(DimType::NONE);
}

void EventItemSlot::SetItemNameText(std::string_view name) {
    itemName = name;
    if (itemNameText) itemNameText->text = Localization::Localize(name);
}
void EventItemSlot::Clear() {
    if (frontImage) frontImage->SetActive(false);
    SetItemNameText("");
    if (outOfSlotText) outOfSlotText->text.clear();
    ItemSlot::Clear();
}

void CustomPopupItemSlot::InitSlot() {
    for (auto& part : {m_itemSprite->node, m_itemCount->node, m_itemName->node}) part->SetActive(true);
    node->SetActive(false);
}
void CustomPopupItemSlot::SetItemInfo(std::string_view name, int count, Sprite sprite) {
    m_itemName->text = Localization::Localize(name);
    m_itemCount->text = count >= 1 ? Format("x{0}", count) : "";
    m_itemSprite->sprite = sprite;
}
