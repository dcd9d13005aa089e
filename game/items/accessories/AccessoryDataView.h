// A help window: which options or imprints an accessory can get, and the range of each. Its tabs choose between the
// character's and companions' accessories, and the grade.
#pragma once
#include "engine/ui/Graphics.h"
#include "game/core/records/AccessoryItem.h"

class AccessoryDataView : public Component {
public:
    Ref<Text> TitleText;
    List<Ref<Node>> kinds, grades;  // tabs: character or companion; grade
    List<Ref<Text>> rows, ranges;
    List<Ref<Image>> signs;

    void Open(bool givesOptions, bool forCompanions, int rank);  // `givesOptions`: true shows options, false imprints
    void OnAccessoryButtonClickButton(bool forCompanions);
    void OnAccessoryRankButtonClick(int rank);  // 2 is the first tab: Unique for options, Normal for imprints
    void OnBack();

private:
    void SetDataView();
    void ShowTabs();
    bool isGivingOption = true, isCompanion = false;
    int accessoryRank = 2;
};
