#include "game/modes/worldmap/RewardItemInfo.h"

#include "engine/ui/Graphics.h"
#include "game/core/text/Localization.h"

FIELDS(RewardItemInfo, Control, infoWindow, titleText, contentsText)

void RewardItemInfo::SetItemInfo(std::string_view text, bool isTitle, bool isUniliteral) {
    auto& label = isTitle ? titleText : contentsText;
    label->text = text.empty() ? "" : Localization::LocalizeItemName(text, isUniliteral);
}

void RewardItemInfo::OnDown(Pointer&) {
    constexpr float aboveReward = 8;
    const bool hasContents = !contentsText->text.empty();
    const float height = hasContents ? 156 : 64;
    contentsText->node->SetActive(hasContents);
    infoWindow->SetSize({infoWindow->Size().x, height});
    infoWindow->SetAnchoredPosition({0, height + aboveReward});
    infoWindow->SetActive(true);
}
