// A help window: which options or imprints an accessory can get, and the range of each. Its tabs choose between the
// character's and companions' accessories, and the grade.
#pragma once
#include "engine/ui/Graphics.h"
#include "game/core/records/AccessoryItem.h"

struct OptionData;

class AccessoryDataView : public Component {
public:
    Ref<Text> TitleText;
    List<Ref<Node>> kinds, grades;  // tabs: character or companion; grade
    List<Ref<Text>> rows, ranges;
    List<Ref<Image>> signs;

    // The tabs for grades are numbered from 2 on. The first is Unique for options, and Normal for imprints.
    static constexpr int firstRank = 2;
    static int RankOf(AccessoryItem::AccessoryGrade grade) { return int(grade) - 1; }
    static int RankOf(AccessoryItem::UnlimitOptionGrade grade) { return int(grade) + 1; }

    void Open(bool givesOptions, bool forCompanions, int rank);  // `givesOptions`: true shows options, false imprints
    void OnAccessoryButtonClickButton(bool forCompanions);
    void OnAccessoryRankButtonClick(int rank);
    void OnBack();

private:
    void SetDataView();
    void ShowKindTabs();
    void ShowGradeTabs();
    int GradeCount() const;
    List<OptionData> OptionsOnChosenTabs() const;
    int RankOf(const OptionData& option) const;  // the tab on which the option is shown
    void WriteRow(int row, const OptionData& option);
    bool isGivingOption = true, isCompanion = false;
    int accessoryRank = firstRank;
};
