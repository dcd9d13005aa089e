// What the hub must load before it can show companions, skills and the collection book.
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/records/ViewedPlayer.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/items/companions/TeamAnswers.h"
#include "game/net/ServerFunction.h"
#include "game/ui/ScreenNames.h"
#include "game/ui/UIScreenManager.h"

static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }
static void ShowAll(std::initializer_list<const char*> panels) {
    for (const char* panel : panels) Screens().Show(panel);
}

Task LobbyHUDScreen::LoadCompanions(bool again) {
    auto& list = PetInventoryDataHandler::Instance();
    if (!again && !otherPlayer && list.isFirstLoadPetInventory) co_return;
    Screens().ShowLoadingScreen(1);
    co_await list.LoadCompanionInventoryData(otherPlayer);
    Screens().BackLoadingScreen(1);
}

Task LobbyHUDScreen::LoadCompanionEquipmentData() {
    co_await CompanionTeam::Load(otherPlayer);
    if (!ViewedPlayer::otherPlayerInfoClicked) co_return;
    Screens().Show("CompanionPVEEquipPanel");
    if (Screens().Show("EquipmentPanel")) Screens().ShowLoadingScreen(2);  // it closes that itself
    PetInventoryDataHandler::Instance().isFirstEquipLoadPetInventory = false;
}

// Back from another player's things, one panel after the other.
void LobbyHUDScreen::LeaveOtherPlayer() {
    auto& screens = Screens();
    if (screens.IsVisible("CompanionDetailPanel")) {
        screens.ForceHide("CompanionDetailPanel");
        if (auto equipment = screens.GetActiveScreen("EquipmentPanel")) equipment->node->SetActive(true);
        return;
    }
    otherPlayer.reset();
    ViewedPlayer::otherPlayerInfoClicked = false;
    PetInventoryDataHandler::Instance().isFirstLoadPetInventory = false;  // it may hold theirs
    screens.ForceHide("CompanionPVEEquipPanel");
    screens.ForceHide("EquipmentPanel");
}

Task LobbyHUDScreen::ShowCompanionInventory() {
    toLoadCompanion = true;
    co_await LoadCompanionEquipmentData();
    co_await LoadCompanions(true);
    ShowAll({"CompanionInventoryPanel", "CompanionPVEEquipPanel"});
    PlayerCurrenyContainerHierarchyUp();
    if (GameInformation::IsCompanionEquipTutorialDone) co_return;
    Screens().Show("HandTutorialPanel");
    Screens().Tell("HandTutorialPanel", "CompanionOrganizeAndStrengthAndEvolvePosition");
}

Task LobbyHUDScreen::ShowCompanionOrganizeInventory() {
    toLoadCompanion = true;
    co_await LoadCompanions(false);
    ShowAll({"CompanionDetailPanel", "CompanionInventoryPanel"});
    PlayerCurrenyContainerHierarchyUp();
    if (GameInformation::isCompanionEvolveTutorialDone) co_return;
    Screens().Show("HandTutorialPanel");
    Screens().Tell("HandTutorialPanel", "CompanionOrganizeAndStrengthAndEvolvePosition");
}

Task LobbyHUDScreen::ShowCollection() {
    co_await LoadCompanions(false);
    Screens().Show("CollectionPanel");
}

Task LobbyHUDScreen::ShowSkills() {
    auto& skills = SkillsDataHandler::Instance();
    Screens().ShowLoadingScreen(1);  // the panel closes it once its list stands
    if (!skills.isFirstLoadSkillsInventory && GameInformation::TutorialDone()) {
        co_await ServerFunction::Skill().Load_Init_Player_Skills_Info({});
        if (skills.AllSkillsSlotList.Count()) {
            auto first = skills.AllSkillsSlotList[0].skillItemData;
            co_await ServerFunction::Skill().Skill_Data(first->skillType, first->skillID, first->skillLevel);
        }
    }
    Screens().Show("SkillsPanel");
}

// --- For the arena

void LobbyHUDScreen::OpenArenaTeam() {
    ShowAll({"BackPVPCompanionPanel", "CompanionPVPEquipPanel", "CompanionInventoryPanel"});
}
void LobbyHUDScreen::For_PVP_Companion() {
    if (PetInventoryDataHandler::Instance().isFirstLoadPetInventory) return OpenArenaTeam();
    StartTask([](LobbyHUDScreen& hud) -> Task {
        co_await hud.LoadCompanions(false);
        if (!hud.toLoadCompanion) hud.OpenArenaTeam();
    }(*this));
}
void LobbyHUDScreen::ForArenaScreen() {
    if (toLoadCompanion) return;
    bool companions = std::string_view(ScreenNames::DYNAMIC_PVP_HUD_SCREEN_STRING) == "PVPPetHUDPanel";
    Screens().Show(companions ? "CompanionBrawlPanel" : "TeamBattlePanel");
}
