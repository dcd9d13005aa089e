// Picks things for a sale automatically: pieces of equipment and companions that have not been improved, up to a grade
// or a tier, or potions of one size. The settings are kept on the phone.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/Thing.h"

class BundleAutoPick : public Component {
public:
    Ref<Node> autoPickControls, settingWindow, equipmentRows, gradeRow, tierRow, potionRow;
    Ref<Text> selectedOptionText, settingTitleText;
    Ref<DropDown> settingItemNameDropdown, settingGradeDropdown, settingTierDropdown, settingPotionDropdown;

    void OnAutoPickEquipment();
    void OnSetting();
    void OnSettingCheck();   // saves the settings
    void OnSettingCancel();  // drops the changes; but the choice between grade and tier was saved when it was made
    void Redraw();

    void OnCreated() override;

private:
    List<Thing> MatchingThings() const;
    void ShowSettingRows();
    void PlacePicks();
    std::optional<Vec2> placeOfPicks;  // in the template
};
