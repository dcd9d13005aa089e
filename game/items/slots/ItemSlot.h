// A cell that shows a thing of any kind: its picture on a frame of its grade, stars, and up to four small texts.
// Classes built on it add other marks.
#pragma once
#include "engine/ui/Control.h"
#include "game/items/Thing.h"

class ItemSlot : public Control {
public:
    enum Kind { Empty = -1, Weapon = 1, Armor, Companion, Consumable, Material, Accessory, Costume = 8, Event };

    Ref<Image> backgroundImage, itemImage;
    List<Ref<Image>> gradeImages;  // as many stars as the thing has, or a single one with their number beside it
    Ref<Text> starsText;           // that number, or "3/7" if three of seven are red
    Ref<Text> itemUpgradeText, itemCountText, itemLevelText, requiredLevelText;
    Ref<Node> companionSign;  // on an accessory that only companions can wear
    Thing thing;              // what is shown
    std::function<void()> OnClickEvent;

    virtual void Show(const Thing& thing);  // draws the thing and keeps it; an empty one clears the cell
    void Clear() { Show({}); }

    // --- For things that nobody owns yet, such as rewards, goods, or what the smith will make

    // Shows the picture for a kind and name. `chNum`: as a man (0) or a woman (1) wears the thing. `grade`: the grade
    // whose frame is shown; -1: the frame stays as it is.
    void SetItemImage(int inventoryType, std::string_view equipmentName, int chNum = 0, int grade = -1);
    void SetItemImage(Sprite icon);
    void SetItemImage(Sprite icon, Sprite frame);
    void SetItemImageAlpha(float alpha);
    void SetBackgroundImageAlpha(float alpha);
    void ShowStars(int count, int redCount = 0);  // `redCount`: how many of them are upgrades
    void SetItemCount(std::int64_t count);        // a count below 1 is not shown
    void SetActive(bool on) { node->SetActive(on); }
    void SetClickEvent(std::function<void()> action) { OnClickEvent = std::move(action); }

    int HandledEvents() const override { return OnClickEvent ? Down | Click : 0; }
    void OnClick(Pointer&) override;

protected:
    enum State { Chosen, Worn, Unusable };
    // What lies over a thing: a gold frame if it is chosen, a thin veil if it is worn, a dark one if it can't be used.
    static void SetCover(Ref<Image> cover, State state);
    void ShowFoot(bool isShown);  // stars and numbers along the foot, which give way to a word such as "Selected"

private:
    void ShowAccessory(const AccessoryItem& accessory);
    void ShowCompanion(const PetItem& companion);
    void ShowStack();  // a consumable or material; without a thing, clears the cell
    void ShowPiece(const EquipmentItem& piece);
    void ShowCostume(const EquipmentItem& piece);
    void ShowPieceOfFamily(const EquipmentItem& piece);
    void ShowTierPiece(const EquipmentItem& piece);
    void ShowPlainPiece(const EquipmentItem& piece);
    void ShowUpgrade(int level, int maxLevel);
};

// A cell that can have a cover, with a word that says why the thing cannot be chosen, or that it was.
class ItemSlotForDim : public ItemSlot {
public:
    enum class DimType { NONE, SELECT, MAIN_MATERIAL, SUB_MATERIAL, MATERIAL, EQUIP, NOTEXT, DONT_TOUCH };
    Ref<Image> dimImage;
    Ref<Text> dimLabel;

    DimType DimLabelType() const { return dimLabelType; }
    void SetDimLabelType(DimType type);
    void Show(const Thing& thing) override;  // shows the thing without a cover

private:
    DimType dimLabelType = DimType::NONE;
};

// A cell of the popup with several items: name, count and picture, and a tooltip while a finger rests on it.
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
    int HandledEvents() const override { return Down | Up; }
    void OnDown(Pointer&) override { ShowToolTip(true); }
    void OnUp(Pointer&) override { ShowToolTip(false); }
};
