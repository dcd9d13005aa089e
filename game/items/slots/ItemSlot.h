// One item of any kind on a screen: its picture on a frame of its grade, stars, and up to four small texts.
#pragma once
#include "engine/ui/Control.h"
#include "game/items/companions/PetItem.h"

class ItemSlot : public Control {
public:
    enum Kind { Empty = -1, Weapon = 1, Armor, Companion, Consumable, Material, Accessory, Costume = 8, Event };

    Ref<Image> backgroundImage, itemImage;
    List<Ref<Image>> gradeImages;
    Ref<Text> itemUpgradeText, itemCountText, itemLevelText, requiredLevelText;
    int displayType = 0;  // of a level-120 item: 1 raid, others mythic
    ItemStatus itemStatus = ItemStatus::EMPTY;
    int subType = 0;
    std::function<void()> OnClickEvent;

    void SetItem(const WeaponItem& item);
    void SetItem(const ArmorItem& item);
    void SetItem(const MaterialItem& item);
    void SetItem(const AccessoryItem& item);
    void SetItem(const PetItem& item);
    // The picture by kind and name, for a man (0) or a woman (1); with its frame, unless the grade is -1.
    void SetItemImage(int inventoryType, std::string_view equipmentName, int chNum = 0, int grade = -1);
    void SetItemImage(Sprite icon);
    void SetItemImage(Sprite icon, Sprite frame);
    void SetItemImageAlpha(float alpha);
    void SetBackgroundImageAlpha(float alpha);
    void SetActive(bool on) { node->SetActive(on); }
    void SetClickEvent(std::function<void()> action) { OnClickEvent = std::move(action); }
    virtual void CopyData(const ItemSlot& source);
    virtual void Clear();

    int SlotIndex() const { return slotIndex; }
    int InventoryType() const { return inventoryType; }
    int InventoryId() const { return inventoryId; }
    const std::string& ItemName() const { return itemName; }
    int ItemLevel() const { return itemLevel; }
    int Grade() const { return itemGrade; }
    std::int64_t ItemCount() const { return itemCount; }
    bool IsMaxUpgrade() const { return maxUpgradeLevel == upgradeLevel; }
    void SetItemLevel(int level);
    void SetRequiredLevel(int level);
    void SetUpgradeLevel(int level);
    void SetUltimateUpgradeLevel(int level);  // of the tiers above the ordinary ones
    void SetCurrentExp(int exp);
    void SetGrade(int grade);
    void SetItemCount(std::int64_t count);

    // The record that is shown: from the worn things or its bag; none of another kind.
    Shared<ParentInventorySlotData> GetItemData() const;
    Shared<PetItem> GetPetItem() const;

    int Handles() const override { return OnClickEvent ? Down | Click : 0; }
    void OnClick(Pointer&) override;

protected:
    void Begin(int kind, int slot);
    void SetEquipment(const EquipmentItem& item, int kind);
    void ShowUpgrade();
    void ShowStars(int count, bool hideOthers);
    int slotIndex = 0, inventoryType = 0, itemLevel = 0, requiredLevel = 0, inventoryId = 0;
    int maxUpgradeLevel = 0, upgradeLevel = 0, currentExp = 0, requiredExp = 0;
    int itemGrade = int(ItemGrade::SEVENSTAR);  // so that the first one given counts
    std::string itemName;
    std::int64_t itemCount = 0;
};

// With a dim pane over it, which says why it cannot be taken.
class ItemSlotForDim : public ItemSlot {
public:
    enum class DimType { NONE, SELECT, MAIN_MATERIAL, SUB_MATERIAL, MATERIAL, EQUIP, NOTEXT, DONT_TOUCH };
    Ref<Image> dimImage;
    Ref<Text> dimLabel;

    DimType DimLabelType() const { return dimLabelType; }
    void SetDimLabelType(DimType type);
    void CopyData(const ItemSlot& source) override;
    void Clear() override;

private:
    DimType dimLabelType = DimType::NONE;
};

class EventItemSlot : public ItemSlot {
public:
    Ref<Node> frontImage;
    Ref<Text> itemNameText, outOfSlotText;

    void SetItemNameText(std::string_view name);
    template <class T>
    void SetRecord(const T& item, int kind, const std::string& name) {  // only of the kind that it shows already
        if (inventoryType != kind) return Clear();
        SetItemNameText(name);
        SetItem(item);
    }
    void Clear() override;
};

// Of the item popup: name, number and picture, and more to read while it is held.
class CustomPopupItemSlot : public Control {
public:
    Ref<Text> m_itemCount, m_itemName;
    Ref<Image> m_itemSprite;
    Ref<Node> m_itemTooltip;

    void InitSlot();
    void SetItemInfo(std::string_view name, int count, Sprite sprite);
    void ShowToolTip(bool show) {
        if (m_itemTooltip) m_itemTooltip->SetActive(show);
    }
    int Handles() const override { return Down | Up; }
    void OnDown(Pointer&) override { ShowToolTip(true); }
    void OnUp(Pointer&) override { ShowToolTip(false); }
};
