// Asks how many of a material to use, and then uses them.
#pragma once
#include "game/core/records/ItemRecords.h"
#include "game/ui/ActiveScreen.h"

class DynamicItemCountActionScreen : public ActiveScreen {
public:
    Ref<Image> itemIcon;
    Ref<Text> itemCountText, headerText, buttonText;
    std::function<void()> startAction;  // runs when the button is tapped, and reads `itemCount`
    Shared<MaterialItem> materialItem;
    int itemCount = 0, itemMinusCount = 1, itemMaxCount = 10;

    void SetItem(Shared<MaterialItem> item, std::string_view buttonStr);
    void SetHeader(std::string_view str);
    void SetStartAction(std::function<void()> action) { startAction = std::move(action); }
    void OnPlusMinusButtonClick(int index);  // changes the count by `index`
    void OnStartButtonClick();
    void OnBack() override;
};
