// The automatic choice beside a sale: picks pieces and companions that nobody has improved, up to a grade or a tier, or
// potions of one size. Its settings are kept on the phone.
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
    void OnSettingCancel();  // drops the changes, except the choice between grade and tier, which is kept at once
    void Redraw();

    void OnCreated() override;

private:
    List<Thing> MatchingThings() const;
    void ShowSettingRows();
};
