// Scrolls give an accessory other options, or carve other imprints into it. Each try costs more gold than the last.
#pragma once
#include "game/core/state/Tutorial.h"
#include "game/items/accessories/AccessoryWork.h"

class AccessoryDataView;

class AccessoryGivingOptions : public AccessoryWork {
public:
    static const char* WhyUnfit(const AccessoryItem& accessory);  // none: it can be worked on

    List<Ref<Text>> optionTexts;
    Ref<Text> gradeText;  // of the imprints
    Ref<AccessoryDataView> optionHelpBox;
    List<Ref<Image>> tabs;

    void OnTabClick(bool imprints);
    void OnHelpBoxClick();  // what may come of it
    void Redraw() override;

protected:
    std::string WhyRefused(const Thing& thing) const override;
    bool* Guide() const override { return &GameInformation::IsItemAccGivingOptionsDone; }
    bool ShowsResultPreview() const override { return false; }
    WorkPreview PreviewWork(const Thing& main) const override;
    void Begin() override;  // what it has would be lost
    Task CarryOut(Thing main) override;

private:
    static List<std::string> Lines(const AccessoryItem& accessory, bool imprints);
    bool imprints = false;
};
