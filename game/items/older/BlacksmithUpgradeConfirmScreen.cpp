#include "game/items/older/BlacksmithUpgradeConfirmScreen.h"

#include "engine/ui/Controls.h"
#include "game/core/text/Localization.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BlacksmithUpgradeConfirmScreen, BenchScreen, visualUpgradeSlot, itemName, itemEXPLabel, itemEXPSlider)
CALLS(BlacksmithUpgradeConfirmScreen, OnConfirmButtonClick)

void BlacksmithUpgradeConfirmScreen::StartWithThing(const Thing& thing) {
    auto piece = thing.Piece();
    if (!piece) return;
    visualUpgradeSlot->Show(thing);
    visualUpgradeSlot->strengthText->text =
        Localization::Localize(thing.weaponItemData ? "ATK" : "DEF") + " " + UpgradeSlot::Strength(thing);
    itemName->text = Localization::Localize(thing.Name());
    float share = piece->requiredExp > 0 ? float(piece->currentExp) / float(piece->requiredExp) : 0;
    itemEXPSlider->value = share;
    itemEXPLabel->text = std::to_string(int(std::nearbyint(share * 100))) + "%";
}

void BlacksmithUpgradeConfirmScreen::OnConfirmButtonClick() {
    UIScreenManager::Instance()->CallScreen("BlacksmithUpgradeEquipmentPanel", "OnMainClick");
    OnBackButtonClick();
}
