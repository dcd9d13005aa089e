#include "game/items/blacksmith/FirstUpgrade.h"

#include "engine/template/Templates.h"
#include "game/core/state/Tutorial.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/results/Result.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static constexpr const char *hand = "HandTutorialPanel", *talk = "TutorialPanel";
static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

bool FirstUpgrade::IsLed() { return !IsUpgradeEquipmentTutorialDone && Manager().IsVisible(hand); }

void FirstUpgrade::Point(const char* step) {
    if (IsLed()) Manager().Tell(hand, step);
}

void FirstUpgrade::Return(const char* step) {
    if (IsInventoryTutorialDone || !Templates::Find(hand)) return;
    Manager().Show(hand);
    Manager().Tell(hand, step);
}

void FirstUpgrade::Leave() {
    if (IsInventoryTutorialDone) return;
    if (Manager().IsVisible(hand)) Manager().ForceHide(hand);
    if (IsUpgradeEquipmentTutorialDone && Templates::Find(talk)) Manager().Show(talk);
}

// Shown here only: the server is not asked.
Task FirstUpgrade::Play(Thing weapon, int material) {
    Thing before = weapon.Copy();
    Point("RemoveCanvasEnhanceSecondPosition");
    auto& record = *weapon.weaponItemData;
    record.attackMinValue = 12, record.attackMaxValue = 16, record.itemUpgradeLevel = 1;
    for (auto& slot : InventoryDataHandler::Instance().weaponInventorySlot)
        if (slot->itemID == material) slot = Shared<WeaponItem>::New();
    IsUpgradeEquipmentTutorialDone = true;
    Manager().ForceHide(hand);
    co_await ShowResult("UpgradeSucessPanel",
                        {.before = before, .after = weapon.Copy(), .next = {"BlacksmithAdvancePanel"}});
    Leave();
}
