// What must be loaded before companions, skills and the collection book can be seen, one's own or another player's.
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/records/ViewedPlayer.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Stats.h"
#include "game/flow/hub/Doors.h"
#include "game/flow/hub/LobbyHUDVariants.h"
#include "game/flow/hub/older/BackScreen.h"
#include "game/items/companions/TeamAnswers.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/ScreenNames.h"
#include "game/ui/UIScreenManager.h"

static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }

static Task LoadCompanions() {
    auto& list = PetInventoryDataHandler::Instance();
    if (ViewedPlayer::who || !list.isFirstLoadPetInventory) co_await list.LoadCompanionInventoryData(ViewedPlayer::who);
}
static Task LoadTeam() {
    co_await CompanionTeam::Load(ViewedPlayer::who);
    co_await LoadCompanions();
}

static Task LoadSkills() {
    auto& skills = SkillsDataHandler::Instance();
    if (skills.isFirstLoadSkillsInventory) co_return;
    co_await ServerFunction::Skill().Load_Init_Player_Skills_Info({});
    if (!skills.AllSkillsSlotList.Count()) co_return;
    auto first = skills.AllSkillsSlotList[0].skillItemData;
    co_await ServerFunction::Skill().Skill_Data(first->skillType, first->skillID, first->skillLevel);
}

static void LiftPurse() { LobbyHUDScreen::Refresh(&LobbyHUDScreen::PlayerCurrenyContainerHierarchyUp); }

static const bool rows[] = {
    Doors::Add({.panels = {"CompanionInventoryPanel", "CompanionPVEEquipPanel"}, .load = LoadTeam, .told = LiftPurse}),
    Doors::Add({.panels = {"CompanionDetailPanel", "CompanionInventoryPanel"},
                .badge = &GameInformation::CompanionAlarmCheck,
                .load = LoadCompanions,
                .told = LiftPurse}),
    Doors::Add({.panels = {"CompanionPVPEquipPanel", "CompanionInventoryPanel", "BackPVPCompanionPanel"},
                .load = LoadCompanions}),
    Doors::Add({.panels = {"CollectionPanel"}, .load = LoadCompanions, .sound = "Collection"}),
    Doors::Add({.panels = {"SkillsPanel"},
                .mayEnter =
                    [] {
                        if (GameInformation::PlayerLevel > 1) return true;
                        SoundManager::PlayButtonTapSFX();
                        return DynamicErrorScreen::Say("Only players level 2 and above can use this feature."), false;
                    },
                .badge = &GameInformation::SkillAlarmCheck,
                .load = LoadSkills})};

// Back from another player's things, one panel after the other. Whether that was the last.
bool LobbyHUDScreen::LeaveOtherPlayer() {
    auto& screens = Screens();
    if (screens.IsVisible("CompanionDetailPanel")) {
        screens.ForceHide("CompanionDetailPanel");
        if (auto equipment = screens.GetActiveScreen("EquipmentPanel")) equipment->node->SetActive(true);
        return false;
    }
    ViewedPlayer::End();
    PetInventoryDataHandler::Instance().isFirstLoadPetInventory = false;  // it may hold theirs
    screens.ForceHide("CompanionPVEEquipPanel");
    screens.ForceHide("EquipmentPanel");
    return true;
}

void LobbyHUDScreen_Normal::CreateCompanionBackButton() {
    auto details = Screens().GetActiveScreen("CompanionDetailPanel");
    if (!details) return;
    node->GetOrAdd<BackButton>()->Create(
        0, 0, 125, 80, [self = Ref(this)] { self->BackFromCompanion(); }, details->node);
}
void LobbyHUDScreen_Normal::BackFromCompanion() {
    using enum EPrevScreen;
    SoundManager::PlayButtonTapSFX();
    auto loaded = Screens().LoadedNames();
    auto close = [&](const char* panel) {
        node->GetOrAdd<BackButton>()->BackToPrevScreen(loaded.IndexOf(panel), true);
    };
    constexpr const char* piece = "CompanionAccessoryItemDetailPanel";
    EPrevScreen from = g_ePrevScreen;
    if (from == EMPTY) return node->GetOrAdd<BackButton>()->BackToPrevScreen(loaded.Count() - 1, false);
    if (from == EQUIP) {
        close("ItemDetailWindowPanel");
        Screens().Tell("CompanionDetailPanel", "OnEquipOrganizeButtonClick");
    } else if (from == MAIN)
        close(Screens().IsVisible(piece) ? piece : "InventorySystemPanel");
    g_ePrevScreen = from == EQUIP || Screens().IsVisible("InventorySystemPanel") ? MAIN : EMPTY;
    UIScreenManager::Redraw();
}

void LobbyHUDScreen::For_PVP_Companion() { Doors::Press("CompanionPVPEquipPanel"); }
void LobbyHUDScreen::ForArenaScreen() {
    bool companions = std::string_view(ScreenNames::DYNAMIC_PVP_HUD_SCREEN_STRING) == "PVPPetHUDPanel";
    Screens().Show(companions ? "CompanionBrawlPanel" : "TeamBattlePanel");
}
