#include "game/flow/hub/Landmarks.h"

#include "game/core/state/Display.h"
#include "game/core/state/Stage.h"
#include "game/flow/hub/DungeonSelectScreen.h"
#include "game/flow/hub/Portal.h"
#include "game/items/blacksmith/BlacksmithScreen.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

static bool Refuse(const char* why) {
    DynamicErrorScreen::Say(why);
    return false;
}

bool MayEnterStage(int stage) {
    const int highestOpen = GameInformation::MaxStageAvailableMyValue() + 1;  // that value counts from 0
    return stage <= highestOpen || Refuse("Your haven't unlocked the dungeon required yet");
}

static bool GoToMap(int stage) {
    if (!MayEnterStage(stage) || !Portal::MayEnterWorldMap()) return false;
    constexpr bool opensPanel = true;
    if (stage)
        WorldMapStage::GoTo(stage - 1, opensPanel);
    else
        Portal::PartyCheckAndGoToWorld();
    return true;
}

static bool GoFromMine(Landmark place, int stage) {
    if (place == Landmark::Mine) return Refuse("Already mining/gathering.");
    if (place == Landmark::Mall) {
        UIScreenManager::Instance()->AllBack();
        return PanelEntrances::Press("ShopWelcomePanel");
    }
    if (place != Landmark::WorldMap) return Refuse("It's only available in the lobby.");
    return GoToMap(stage);
}

static void OpenUpgradePanel() {  // opens the upgrade panel over the smith's menu, so that the way back leads there
    auto smith = UIScreenManager::Instance()->Open<BlacksmithScreen>("BlacksmithPanel");
    if (smith) {
        smith->ShowMenu("MenuWeapon");
        smith->OnUpgradeEquipmentButtonClick();
    }
}

bool GoTo(Landmark place, int stage) {
    using enum Landmark;
    using Dungeon = DungeonSelectScreen::DungeonType;
    auto screens = UIScreenManager::Instance();
    if (screens->IsVisible("MinePanel")) return GoFromMine(place, stage);
    if (!screens->IsVisible("LobbyHUDPanel")) return Refuse("Not available at this time");
    if (place == WorldMap) return GoToMap(stage);
    screens->AllBack();
    switch (place) {
        case DailyDungeon:
            return DungeonSelectScreen::Enter(Dungeon::DAILYDUNGEON);
        case ChaosGate:
            return DungeonSelectScreen::Enter(Dungeon::CHAOSGATE);
        case Temple:
            return DungeonSelectScreen::Enter(Dungeon::COOPERATION);
        case Smith:
            return PanelEntrances::Press("BlacksmithPanel", OpenUpgradePanel);
        case Companions:
            return PanelEntrances::Press("CompanionDetailPanel");
        case Mall:
            return PanelEntrances::Press("ShopWelcomePanel");
        case Mine:
            return PanelEntrances::Press("PortalPanel");
        default:  // the raids
            return PanelEntrances::Press("BossRaidRoomListPanel");
    }
}
