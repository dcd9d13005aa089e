#include "game/items/accessories/AccessoryDataView.h"

#include "engine/data/Format.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/tables/Accessories.h"
#include "game/core/text/Localization.h"

FIELDS(AccessoryDataView, Component, TitleText, kinds, grades, rows, ranges, signs)
CALLS(AccessoryDataView, OnAccessoryButtonClickButton, OnAccessoryRankButtonClick, OnBack)

void AccessoryDataView::Open(bool givesOptions, bool forCompanions, int rank) {
    SoundManager::PlayButtonTapSFX();
    isGivingOption = givesOptions;
    isCompanion = forCompanions;
    accessoryRank = rank;
    node->SetActive(true);
    SetDataView();
}
void AccessoryDataView::OnAccessoryButtonClickButton(bool forCompanions) {
    Open(isGivingOption, forCompanions, firstRank);
}
void AccessoryDataView::OnAccessoryRankButtonClick(int rank) { Open(isGivingOption, isCompanion, rank); }
void AccessoryDataView::OnBack() {
    SoundManager::PlayButtonTapSFX();
    node->SetActive(false);
}

struct OptionLook {
    const char *name, *sign;
};
static const OptionLook& LookOf(AccessoryItem::ItemOptions option) {
    static constexpr OptionLook looks[] = {{"", ""},
                                           {"ATK", "icon_attack"},
                                           {"Defense", "icon_defense"},
                                           {"", ""},
                                           {"", ""},
                                           {"Critical Probability", "icon_critical"},
                                           {"Critical Damage", "icon_flame"},
                                           {"Skill damage", "icon_book"},
                                           {"Accuracy", "icon_eye"},
                                           {"Stun probability", "star 01"},
                                           {"Probability of freezing", "Snowfall Aura"},
                                           {"Addiction probability", "icon_deadly_poison"},
                                           {"Gold Bonus", "gold"},
                                           {"Experience bonus", "exp_icon"},
                                           {"Evasion rate", "icon_feather"},
                                           {"Damage reflection", "tankertype"},
                                           {"Damage to boss", "boss"}};
    return looks[int(option)];
}

static void MarkTab(Ref<Node> tab, bool isChosen) {
    tab->Get<Image>()->sprite = Sprites::Find("renewuiresource", isChosen ? "button_Selected" : "button_SkyBlueEdge");
}

void AccessoryDataView::ShowKindTabs() {  // for the character, for companions
    for (int i = 0; i < kinds.Count(); i++) {
        kinds[i]->SetActive(isGivingOption);
        MarkTab(kinds[i], i == int(isCompanion));
    }
}

int AccessoryDataView::GradeCount() const {
    constexpr int companionGrades = 2, imprintGrades = 3;
    if (isCompanion) return companionGrades;
    return isGivingOption ? grades.Count() : imprintGrades;
}

void AccessoryDataView::ShowGradeTabs() {
    static constexpr const char *ofPieces[] = {"Unique", "Legendary", "Myth", "Transcendent", "Epic"},
                                *ofImprints[] = {"Normal", "Rare", "Unique"};
    for (int i = 0; i < grades.Count(); i++) {
        bool isUsed = i < GradeCount();
        grades[i]->SetActive(isUsed);
        if (!isUsed) continue;
        const char* name = isGivingOption ? ofPieces[i] : ofImprints[i];
        grades[i]->GetInChildren<Text>(true)->text = Localization::Localize(name);
        MarkTab(grades[i], firstRank + i == accessoryRank);
    }
}

int AccessoryDataView::RankOf(const OptionData& option) const {
    if (isGivingOption) return RankOf(option.grade);
    // The table keeps an imprint's grade in the field for options' grades.
    return RankOf(AccessoryItem::UnlimitOptionGrade(int(option.grade)));
}

List<OptionData> AccessoryDataView::OptionsOnChosenTabs() const {
    List<OptionData> options = isCompanion      ? GameDictionary::companionAccOptionDatas
                               : isGivingOption ? GameDictionary::charAccOptionDatas
                                                : GameDictionary::charAccUnlimitedOptionDatas;
    std::erase_if(options, [this](auto& option) { return RankOf(option) != accessoryRank; });
    return options;
}

// Returns the lowest and highest value that the option can have, such as "3~5%".
static std::string RangeText(const OptionData& option, bool isForCompanion) {
    // Only companions' defence grows by points, everything else by percent.
    bool isInPoints = isForCompanion && option.option == AccessoryItem::ItemOptions::DEF;
    return Format("{0}~{1}{2}", std::nearbyint(option.min), std::nearbyint(option.max), isInPoints ? "" : "%");
}

void AccessoryDataView::WriteRow(int row, const OptionData& option) {
    const OptionLook& look = LookOf(option.option);
    rows[row]->text = Localization::Localize(look.name);
    ranges[row]->text = RangeText(option, isCompanion);
    signs[row]->sprite = Sprites::Find("renewuiresource", look.sign);
}

void AccessoryDataView::SetDataView() {
    TitleText->text = Localization::Localize(isGivingOption ? "Option" : "Engraving");
    ShowKindTabs();
    ShowGradeTabs();
    List<OptionData> options = OptionsOnChosenTabs();
    for (int row = 0; row < rows.Count(); row++) {
        bool isUsed = row < options.Count();
        if (isUsed) WriteRow(row, options[row]);
        rows[row]->node->Parent()->SetActive(isUsed);
    }
}
