// The panel where scrolls replace an accessory's options or imprints by random ones. Each try costs more gold than the
// last.
#pragma once
#include "game/core/state/Tutorial.h"
#include "game/items/accessories/AccessoryWork.h"

class AccessoryDataView;

class AccessoryGivingOptions : public AccessoryWork {
public:
    static const char* WhyCannotAddOptions(const AccessoryItem& accessory);  // nullptr: it can get options

    List<Ref<Text>> optionTexts;
    Ref<Text> gradeText;  // the grade of the imprints
    Ref<AccessoryDataView> optionHelpBox;
    List<Ref<Image>> tabs;

    void OnTabClick(bool imprints);
    void OnHelpBoxClick();  // lists the options that are possible
    void Redraw() override;

protected:
    std::string WhyRefused(const Thing& thing) const override;
    bool* Guide() const override { return &GameInformation::IsItemAccGivingOptionsDone; }
    bool ShowsResultPreview() const override { return false; }
    WorkPreview PreviewWork(const Thing& main) const override;
    void Begin() override;  // if there are options, asks the player first, because they would be replaced
    Task CarryOutWork(Thing main) override;

private:
    struct Request ImprintRequest(const Thing& main) const;
    struct Request OptionRequest(const Thing& main) const;
    static List<std::string> Lines(const AccessoryItem& accessory, bool imprints);
    static std::string ResultText(const AccessoryItem& accessory, bool imprints);
    bool imprints = false;
};
