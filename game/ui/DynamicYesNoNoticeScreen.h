// A notice with a price, a yes button and a no button.
#pragma once
#include "game/ui/ActiveScreen.h"

class DynamicYesNoNoticeScreen : public ActiveScreen {
public:
    Ref<Text> header, notice1, notice2, price;
    Ref<Image> image;  // the currency's icon
    std::function<void()> yesAction, noAction;

    void Setting(const std::string& headerText, const std::string& firstNotice, const std::string& secondNotice,
                 const std::string& priceText, Sprite currencyIcon);  // shows the texts as they are
    void Setting(std::string_view headerText, std::string_view notice, const std::string& priceText,
                 Sprite currencyIcon);  // translates header and notice
    void SetYesButtonAction(std::function<void()> action) { yesAction = std::move(action); }
    void SetNoButtonAction(std::function<void()> action) { noAction = std::move(action); }
    void OnYesButtonClick() { Answer(yesAction); }
    void OnNoButtonClick() { Answer(noAction); }

private:
    void Answer(std::function<void()> action);
};
