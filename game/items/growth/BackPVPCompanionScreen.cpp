// The bar above the panels of the arena's companions. Its back button closes them all.
#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"
#include "game/items/slots/BagSlots.h"
#include "game/ui/ActiveScreen.h"
#include "game/ui/UIScreenManager.h"

class BackPVPCompanionScreen : public ActiveScreen {
public:
    Ref<Text> goldValueLabel, gemValueLabel, arenaPointsValueLabel;

    void Show() override {
        ActiveScreen::Show();
        goldValueLabel->text = ToText(GameInformation::PlayerGold(), "N0");
        gemValueLabel->text = ToText(GameInformation::PlayerGem(), "N0");
        arenaPointsValueLabel->text = "N/A";
    }
    void OnBackButtonClick() { OnBack(); }
    void OnBack() override {
        for (const char* panel : {"CompanionDetailPanel", "CompanionPVPEquipPanel", "CompanionInventoryPanel"})
            UIScreenManager::Instance()->ForceHide(panel);
        ActiveScreen::OnBack();
    }
    void OnSettingsButtonClick() {
        SoundManager::PlaySFX("ButtonTap");
        UIScreenManager::Instance()->Show("SettingsPanel");
    }
};
FIELDS(BackPVPCompanionScreen, ActiveScreen, goldValueLabel, gemValueLabel, arenaPointsValueLabel)
CALLS(BackPVPCompanionScreen, OnBackButtonClick, OnSettingsButtonClick)

// Shows the team, which is that of the stages.
class ArenaTeamScreen : public ActiveScreen {
public:
    List<Ref<PetInventorySlot>> petInventorySlotList;

    void Redraw() override {
        auto& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
        for (int i = 0; i < petInventorySlotList.Count(); i++) {
            auto& card = *petInventorySlotList[i];
            card.Show(i < team.Count() && team[i].petItemData->itemID ? Thing::Of(team[i].petItemData) : Thing());
            card.blackOverlaySprite->node->SetActive(false);  // it marks team members, and here all are
        }
    }
};
FIELDS(ArenaTeamScreen, ActiveScreen, petInventorySlotList)
