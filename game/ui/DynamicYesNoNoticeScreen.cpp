#include "game/ui/DynamicYesNoNoticeScreen.h"

#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/ui/UIScreenManager.h"

FIELDS(DynamicYesNoNoticeScreen, ActiveScreen, header, notice1, notice2, price, image)
CALLS(DynamicYesNoNoticeScreen, OnYesButtonClick, OnNoButtonClick)

void DynamicYesNoNoticeScreen::Setting(const std::string& headerText, const std::string& first,
                                       const std::string& second, const std::string& priceText, Sprite currency) {
    header->text = headerText, notice1->text = first, notice2->text = second, price->text = priceText;
    if (currency) image->sprite = currency;
    image->node->SetActive(bool(currency));
}

void DynamicYesNoNoticeScreen::Setting(std::string_view headerText, std::string_view first,
                                       const std::string& priceText, Sprite currency) {
    Setting(Localization::Localize(headerText), Localization::Localize(first), "", priceText, currency);
    notice1->size = 27, price->size = 30;
    price->node->SetAnchoredPosition({20, -30});
    if (!currency) return;
    image->node->SetAnchoredPosition({-90, -30});
    image->node->SetSize({60, 60});
}

void DynamicYesNoNoticeScreen::Answer(std::function<void()> action) {
    SoundManager::PlaySFX("ButtonTap");
    OnBack();
    if (action) Guard("notice", action);
}
