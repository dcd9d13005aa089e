#include "game/ui/DynamicItemCountActionScreen.h"

#include "engine/ui/Graphics.h"
#include "game/core/text/Localization.h"
#include "game/ui/UIScreenManager.h"

FIELDS(DynamicItemCountActionScreen, ActiveScreen, itemIcon, itemCountText, headerText, buttonText)
CALLS(DynamicItemCountActionScreen, OnPlusMinusButtonClick, OnStartButtonClick)

void DynamicItemCountActionScreen::SetItem(Shared<MaterialItem> item, std::string_view buttonStr) {
    materialItem = item;
    buttonText->text = Localization::Localize(buttonStr);
    const bool canAdd = itemMaxCount >= 1, canRemove = itemMinusCount < 0;
    itemCount = canAdd ? 1 : canRemove ? -1 : 0;
    itemCountText->text = std::to_string(itemCount);
    itemIcon->sprite = Sprites::Find("materialbundle", item->materialName);
    itemIcon->color = White;
}
void DynamicItemCountActionScreen::SetHeader(std::string_view str) { headerText->text = Localization::Localize(str); }

// A step beyond the largest count leads to the smallest, and the other way round; a large step stops at the end first.
void DynamicItemCountActionScreen::OnPlusMinusButtonClick(int index) {
    PlayButtonSFX();
    int before = itemCount;
    itemCount += index;
    if (itemCount == 0) itemCount += index;  // 0 can't be chosen
    if (materialItem) {
        int least = itemMinusCount, most = std::min(itemMaxCount, materialItem->materialCount);
        if (itemCount > itemMaxCount)
            itemCount = before < most ? most : least;
        else if (itemCount < least)
            itemCount = before > least ? least : most;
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
}
