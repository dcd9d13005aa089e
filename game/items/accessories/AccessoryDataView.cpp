#include "game/items/accessories/AccessoryDataView.h"

#include "engine/data/Format.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/tables/Accessories.h"
#include "game/core/text/Localization.h"

FIELDS(AccessoryDataView, Component, TitleText, kinds, grades, rows, scrollImages)
CALLS(AccessoryDataView, OnAccessoryButtonClickButton, OnAccessoryRankButtonClick, OnBack)

constexpr int lowestRank = 2;

void AccessoryDataView::Open(bool givesOptions, bool forCompanions, int rank) {
    SoundManager::PlayButtonTapSFX();
    isGivingOption = givesOptions, isCompanion = forCompanions, accessoryRank = rank;
    node->SetActive(true);
    SetDataView();
}
void AccessoryDataView::OnAccessoryButtonClickButton(bool forCompanions) {
    Open(isGivingOption, forCompanions, lowestRank);
}
void AccessoryDataView::OnAccessoryRankButtonClick(int rank) { Open(isGivingOption, isCompanion, rank); }
void AccessoryDataView::OnBack() {
    SoundManager::PlayButtonTapSFX();
    node->SetActive(false);
}

static std::string OptionName(AccessoryItem::ItemOptions option) {
    static constexpr const char* names[] = {"",
                                            "ATK",
                                            "Defense",
                                            "",
                                            "",
                                            "Critical Probability",
                                            "Critical Damage",
                                            "Skill damage",
                                            "Accuracy",
                                            "Stun probability",
                                            "Probability of freezing",
                                            "Addiction probability",
                                            "Gold Bonus",
                                            "Experience bonus",
                                            "Evasion rate",
                                            "Damage reflection",
                                            "Damage to boss"};
    return Localization::Localize(names[int(option)]);
}

void AccessoryDataView::SetDataView() {
    static constexpr const char *ofPieces[] = {"Unique", "Legendary", "Myth", "Transcendent", "Epic"},
                                *ofImprints[] = {"Normal", "Rare", "Unique"};
    TitleText->text = Localization::Localize(isGivingOption ? "Option" : "Engraving");
    auto mark = [](Ref<Node> tab, bool isChosen) {
        tab->Get<Image>()->sprite =
            Sprites::Find("renewuiresource", isChosen ? "button_Selected" : "button_SkyBlueEdge");
    };
    for (int i = 0; i < kinds.Count(); i++) {
        kinds[i]->SetActive(isGivingOption);
        mark(kinds[i], i == int(isCompanion));
    }
    for (int i = 0; i < grades.Count(); i++) {
        constexpr int ofCompanions = 2, imprints = 3;
        grades[i]->SetActive(i < (isCompanion ? ofCompanions : isGivingOption ? grades.Count() : imprints));
        if (!grades[i]->IsActiveIgnoringParents()) continue;
        grades[i]->GetInChildren<Text>(true)->text =
            Localization::Localize(isGivingOption ? ofPieces[i] : ofImprints[i]);
        mark(grades[i], i + lowestRank == accessoryRank);
    }
    auto& all = isCompanion      ? GameDictionary::companionAccOptionDatas
                : isGivingOption ? GameDictionary::charAccOptionDatas
                                 : GameDictionary::charAccUnlimitedOptionDatas;
    int grade = isGivingOption ? accessoryRank + 1 : accessoryRank - 1, row = 0;
    Sprite scroll = Sprites::Find("materialbundle", isGivingOption ? "AmuletOptionScroll" : "AccessoryCarveScroll");
    for (auto& scrollImage : scrollImages) scrollImage->sprite = scroll;
    for (auto& option : all)
        if (int(option.grade) == grade && row < rows.Count())
            rows[row++]->text = Format("{0} ({1}~{2})", OptionName(option.option), std::nearbyint(option.min),
                                       std::nearbyint(option.max));
    for (int i = 0; i < rows.Count(); i++) rows[i]->node->Parent()->SetActive(i < row);
}
