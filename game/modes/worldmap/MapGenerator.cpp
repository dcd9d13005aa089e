#include "game/modes/worldmap/MapGenerator.h"

#include "engine/core/Time.h"
#include "engine/device/Device.h"
#include "engine/ui/Input.h"
#include "game/assets/MemoryManager.h"
#include "game/core/reports/StatusReports.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/PlayTime.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Tutorial.h"
#include "game/modes/worldmap/WorldMapSelectScreen.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/ui/BackKey.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"

using namespace GameInformation;

FIELDS(MapGenerator, Component)

constexpr bool fromLobby = false;  // for `UpdateCharacter_Playtime`

void MapGenerator::OnCreated() {
    instance = this;
    Device::KeepScreenOn(true);
    UpdateCharacter_Playtime(fromLobby);
}

void MapGenerator::OnQuit() {
    Guard("play time", [] { UpdateCharacter_Playtime(fromLobby); });
    CoroutineHandler::Instance()->RunCoroutine(SavePlayerStat::UpdatePlayerStatusOffline());
}

void MapGenerator::OnFirstFrame() {
    SoundManager::PlayBGM("BGM2WorldMap");
    Time::scale = 1;
}

void MapGenerator::OnFrame() {
    if (TutorialDone()) MemoryManager::CheckDualLoginPeriodically(*this);
    if (!Input::BackPressed() || Scenes::Active() == "LoadingScreen") return;
    if (BackKey::CloseTopmostWindow()) return;
    if (auto map = WorldMapStage::Instance(); map && map->m_pStageSelect->node->Active()) {
        auto& maps = *map->m_pStageSelect;
        return maps.NoticePanel->IsActiveIgnoringParents() ? maps.OnBack() : maps.Close();
    }
    DynamicYesNoConfirmationScreen::AskToLeave();
}
