#include "game/modes/worldmap/WorldMapHUDScreen.h"

#include "engine/device/Device.h"
#include "engine/ui/Graphics.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/records/PartyState.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/Ways.h"
#include "game/modes/worldmap/WorldMapSelectScreen.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(WorldMapHUDScreen, ActiveScreen, staminaValueLabel, StarCountText)
FIELDS(WorldMapNoticeScreen, ActiveScreen)
CALLS(WorldMapHUDScreen, OnBackButtonClick, BackToLobby, OnSettingsButtonClick, OnMapsButtonClick)
CALLS(WorldMapNoticeScreen, OnOkButtonClick)

void WorldMapHUDScreen::OnFrame() {
    if (stamina != PlayerStamina) {
        stamina = PlayerStamina;
        staminaValueLabel->text = std::to_string(PlayerStamina) + "/" + std::to_string(PlayerMaxStamina);
    }
    if (stars != StageStarAcount) {
        stars = StageStarAcount;
        StarCountText->text = std::to_string(StageStarAcount);
    }
}

void WorldMapHUDScreen::OnBackButtonClick() {
    if (LeaveStage::FollowsPartyLeader() && PartyLink::ShowCheckPartyLeave)
        return PartyLink::ShowCheckPartyLeave(LeaveStage::Now);
    PartyOrders::Send(PartyOrders::ToVillage);
    BackToLobby();
}

void WorldMapHUDScreen::BackToLobby() {
    if (!Device::Online()) return;
    SoundManager::StopBGM();
    SoundManager::PlaySFXDontDestroy("ButtonTap");
    Ways::To("Lobby");
}

void WorldMapHUDScreen::OnSettingsButtonClick() { UIScreenManager::Instance()->Show("SettingsPanel"); }

void WorldMapHUDScreen::OnMapsButtonClick() {
    if (auto map = WorldMapStage::Instance()) {
        Ref<Node> grid = map->m_pStageSelect->node;
        grid->SetActive(!grid->IsActiveIgnoringParents());
    }
}

// --- A stage that is not open yet

void WorldMapNoticeScreen::OnOkButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    OnBack();
}
void WorldMapNoticeScreen::OnBack() {
    UIScreenManager::Instance()->ForceHide(ScreenName());
    if (auto map = WorldMapStage::Instance()) map->isStageClickCheck = false;
}
