// Beside a sale: picks by itself what has not been worked on, up to a grade or a tier, or potions of one size. What the
// player has chosen is kept on the phone.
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
    void OnSettingCheck();   // keeps the choice
    void OnSettingCancel();  // but not the kind of choice, which holds at once
    void Redraw();

    void OnCreated() override;

private:
    List<Thing> MatchingThings() const;
    void ShowSettingRows();
};
