#include "game/modes/worldmap/RewardItemInfo.h"

#include "engine/ui/Graphics.h"
#include "game/core/text/Localization.h"

FIELDS(RewardItemInfo, Control, infoWindow, titleText, contentsText)

void RewardItemInfo::SetItemInfo(std::string_view text, bool isTitle, bool isUniliteral) {
    auto& label = isTitle ? titleText : contentsText;
    label->text = text.empty() ? "" : Localization::LocalizeItemName(text, isUniliteral);
}

void RewardItemInfo::OnDown(Pointer&) {
    bool saysMore = !contentsText->text.empty();
    float width = infoWindow->Size().x, height = saysMore ? 156 : 64, above = 8;
    contentsText->node->SetActive(saysMore);
    infoWindow->SetSize({width, height});
    infoWindow->SetAnchoredPosition({0, height + above});
    infoWindow->SetActive(true);
}
