// The events' own shop: packages that are sold for a while, and gifts for purchases and for new levels.
#pragma once
#include "game/core/records/ItemMallData.h"
#include "game/events/benefits/BenefitScreens.h"

class EventMallScreen : public BenefitScreen {
public:
    enum PackageType { FIRST, COOPERATIVE, EVENT_PACKAGE, MILEAGE, LEVEL, EVENT, EVERYDAY, DAILY };
    Ref<Rows> packages;

    void UpdateUI() { needsRedraw = true; }  // call it when the packages have changed
    void OnMenuButtonClick(int menu) { Choose(menu); }
    void OnOthersButtonClick();  // opens the panel with all kinds of gifts
    void Show() override;
    void Redraw() override;

protected:
    TaskOf<bool> Load(int menu) override;

private:
    void ShowPackages();
    Task Buy(std::string product);
};
