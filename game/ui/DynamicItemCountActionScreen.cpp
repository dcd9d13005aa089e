#include "game/ui/DynamicItemCountActionScreen.h"

#include "engine/ui/Graphics.h"
#include "game/core/text/Localization.h"
#include "game/ui/UIScreenManager.h"

FIELDS(DynamicItemCountActionScreen, ActiveScreen, itemIcon, itemCountText, headerText, buttonText)
CALLS(DynamicItemCountActionScreen, OnPlusMinusButtonClick, OnStartButtonClick)

void DynamicItemCountActionScreen::Show() {
    ActiveScreen::Show();
    UIScreenManager::Instance()->Tell("EquipmentPanel", "HidePlayer");
}

void DynamicItemCountActionScreen::SetItem(Shared<MaterialItem> item, std::string_view buttonStr) {
    materialItem = item;
    buttonText->text = Localization::Localize(buttonStr);
    itemCount = itemMaxCount >= 1 ? 1 : itemMinusCount < 0 ? -1 : 0;
    itemCountText->text = std::to_string(itemCount);
    itemIcon->sprite = Sprites::Find("materialbundle", item->materialName);
    itemIcon->color = White;
}
void DynamicItemCountActionScreen::SetHeader(std::string_view str) { headerText->text = Localization::Localize(str); }

void DynamicItemCountActionScreen::OnPlusMinusButtonClick(int index) {
    PlayButtonSFX();
    itemCount += index;
    if (itemCount == 0) itemCount += index;
    if (materialItem) {
        if (itemCount > itemMaxCount)
            itemCount = itemMinusCount;
        else if (itemCount < itemMinusCount)
            itemCount = std::min(itemMaxCount, materialItem->materialCount);
    }
    itemCountText->text = std::to_string(itemCount);
}

void DynamicItemCountActionScreen::OnStartButtonClick() {
    PlayButtonSFX();
    if (startAction) startAction();
    UIScreenManager::Instance()->ForceHide(ScreenName());
}
void DynamicItemCountActionScreen::OnBack() {
    PlayButtonSFX();
    ActiveScreen::OnBack();
    UIScreenManager::Instance()->Tell("EquipmentPanel", "ShowPlayer");
}
