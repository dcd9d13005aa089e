#include "game/ui/DynamicYesNoNoticeScreen.h"

#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/ui/UIScreenManager.h"

FIELDS(DynamicYesNoNoticeScreen, ActiveScreen, header, notice1, notice2, price, image)
CALLS(DynamicYesNoNoticeScreen, OnYesButtonClick, OnNoButtonClick)

void DynamicYesNoNoticeScreen::Setting(const std::string& headerText, const std::string& notice,
                                       const std::string& secondNotice, const std::string& priceText,
                                       Sprite currencyIcon) {
    header->text = headerText;
    notice1->text = notice;
    notice2->text = secondNotice;
    price->text = priceText;
    if (currencyIcon) image->sprite = currencyIcon;
    image->node->SetActive(bool(currencyIcon));
}

void DynamicYesNoNoticeScreen::Setting(std::string_view headerText, std::string_view notice,
                                       const std::string& priceText, Sprite currencyIcon) {
    Setting(Localization::Localize(headerText), Localization::Localize(notice), "", priceText, currencyIcon);
    notice1->size = 27;
    price->size = 30;
    price->node->SetAnchoredPosition({20, -30});
    if (!currencyIcon) return;
    image->node->SetAnchoredPosition({-90, -30});
    image->node->SetSize({60, 60});
}

void DynamicYesNoNoticeScreen::Answer(std::function<void()> action) {
    SoundManager::PlaySFX("ButtonTap");
    OnBack();
    if (action) Guard("notice", action);
}
