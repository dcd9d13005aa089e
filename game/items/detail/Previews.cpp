#include "game/items/detail/Previews.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/formulas/EquipmentFormulas.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/equipment/Wearing.h"
#include "game/items/slots/ItemSlot.h"

FIELDS(EquipmentDataPreviewScreen, ActiveScreen, window, dim, rows, rowTexts)
CALLS(EquipmentDataPreviewScreen, OnCloseButtonClick)
FIELDS(ItemDescriptionScreen, ActiveScreen, titleText, descriptionText, actionText, itemIcon, itemSlot, actionButton)

void EquipmentDataPreviewScreen::SetPositionWindow(bool isCenter) {
    window->SetAnchoredPosition({isCenter ? 0.f : 368.f, 0});
}
void EquipmentDataPreviewScreen::ActiveDim(bool isActive) { dim->SetEnabled(isActive); }

static Thing WornAt(EquipmentDataPreviewScreen::Type type) {
    for (auto& place : equipmentPlaces)
        if (place.kind != ItemSlot::Costume && place.view == int(type) - 1) return place.Worn();
    return {};
}

// Returns the offered piece's strength, divided by that of the worn one with its gems.
static double Ratio(const Thing& offered, const Thing& worn) {
    if (auto& weapon = worn.weaponItemData) {
        double gems = GameFormulas::WeaponGemstoneBonusAttack(*weapon);
        return (offered.weaponItemData->attackMinValue / (weapon->attackMinValue + gems) +
                offered.weaponItemData->attackMaxValue / (weapon->attackMaxValue + gems)) *
               .5;
    }
    const ArmorItem& armor = *worn.armorItemData;
    return offered.armorItemData->defValue / (armor.defValue + GameFormulas::armorPointsGemstoneBonus(armor));
}

void EquipmentDataPreviewScreen::SetDataText(Type type, const Thing& compareItem) {
    static constexpr const char* names[] = {"", "Weapon", "Shirt", "Pants", "Gauntlet", "Shoes"};
    int row = int(type) - 1;
    if (row < 0 || row >= rows.Count()) return;
    Thing worn = WornAt(type);
    bool canCompare = worn && compareItem.Kind() == worn.Kind();
    double ratio = canCompare ? Ratio(compareItem, worn) : 1;
    std::string text = Localization::Localize(names[int(type)]) + " : ";
    if (canCompare) {
        text += Localization::Localize(type == Type::Weapon ? "ATK" : "DEF") + ": ";
        text += ratio < 1 ? Localization::Localize("DOWN")
                          : Format(Localization::Localize("{0}% UP!"), std::nearbyint((ratio - 1) * 100));
    } else
        text += Localization::Localize("No mounting equipment");
    rowTexts[row]->text = text;
    rows[row]->node->SetActive(true);
    rows[row]->sprite = Sprites::Find("renewuiresource", ratio < 1 ? "button_DarkGray" : "button_BrightOrange");
}

void EquipmentDataPreviewScreen::SetDataForShopItem(const List<Offer>& items) {
    static constexpr const char* types[] = {"weapon", "shirt", "pants", "gauntlet", "shoes"};
    for (auto& item : items) {
        int row = int(std::find(std::begin(types), std::end(types), item.type) - std::begin(types));
        if (row == int(std::size(types))) continue;
        Type type = Type(row + 1);
        Thing offered;
        if (type == Type::Weapon) {
            offered.weaponItemData = Shared<WeaponItem>::New();
            offered.weaponItemData->attackMinValue = item.optionValue1;
            offered.weaponItemData->attackMaxValue = item.optionValue2;
        } else {
            offered.armorItemData = Shared<ArmorItem>::New();
            offered.armorItemData->defValue = item.optionValue1;
        }
        SetDataText(type, offered);
    }
}

void EquipmentDataPreviewScreen::OnCloseButtonClick() {
    SoundManager::PlayButtonTapSFX();
    OnBack();
}

void ItemDescriptionScreen::SetActionButton(const std::string& buttonText, std::function<void()> action) {
    actionButton->node->SetActive(true);
    actionText->text = buttonText;
    actionButton->onClick.Add(std::move(action));
}
void ItemDescriptionScreen::OnBack() {
    SoundManager::PlayButtonTapSFX();
    ActiveScreen::OnBack();
}
