// Which options an accessory can get, and how much of each: a table with tabs for who wears it and for its grade.
#pragma once
#include "engine/ui/Graphics.h"
#include "game/core/records/AccessoryItem.h"

class AccessoryDataView : public Component {
public:
    Ref<Text> TitleText;
    List<Ref<Node>> kinds, grades;  // tabs
    List<Ref<Text>> rows;
    List<Ref<Image>> scrollImages;  // what brings them

    void Open(bool givesOptions, bool forCompanions, int rank);  // or imprints
    void OnAccessoryButtonClickButton(bool forCompanions);
    void OnAccessoryRankButtonClick(int rank);  // from 2, Unique
    void OnBack();

private:
    void SetDataView();
    bool isGivingOption = true, isCompanion = false;
    int accessoryRank = 2;
};
