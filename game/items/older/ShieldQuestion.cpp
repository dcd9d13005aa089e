// The shield that a companion's evolution asks for.
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using Question = DynamicYesNoConfirmationScreen;

static void ShowShield(Question&) {
    int shields = 0;
    for (auto& material : InventoryDataHandler::Instance().materialInventorySlot)
        if (material->materialName == "Shield") shields += material->materialCount;
    UIScreenManager::Instance()->Tell("CompanionEvolvePanel", "ShowShieldRequirement", {shields});
}

static const bool answered = Question::Yes(&Question::isForShieldEvolution, ShowShield);
