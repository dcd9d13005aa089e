#include "game/flow/hub/LobbyHUDVariants.h"

#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "game/battle/player/PlayerSpawner_Photon.h"
#include "game/battle/player/UGUIjoystick.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/guide/Guide.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(LobbyHUDScreen_Base, Component)
FIELDS(LobbyHUDScreen_Normal, LobbyHUDScreen_Base)
FIELDS(LobbyHUDScreen_Tutorial, LobbyHUDScreen_Base)

static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }

// --- Without the guide

constexpr int loadingWindow = 1;

// The loading window stays until the player's character stands in the village. That takes as long as joining its room.
void LobbyHUDScreen_Normal::Init() {
    g_ePrevScreen = EPrevScreen::EMPTY;
    if (!Node::FindTagged("Player")) Screens().ShowLoadingScreen(loadingWindow);
}
static const bool arrivalHandlerRegistered = [] {
    PlayerSpawner_Photon::onCharacterSpawned.push_back([](Ref<Node>) {
        if (SceneName == "Lobby" || SceneName == "Mine") Screens().BackLoadingScreen(loadingWindow);
    });
    return true;
}();

void LobbyHUDScreen_Base::OnMailButtonClick() {
    if (TutorialDone()) PanelEntrances::Press("MailPanel");
}
void LobbyHUDScreen_Normal::OnMailButtonClick() {
    LobbyHUDScreen_Base::OnMailButtonClick();
    ExistMail = false;
}

void LobbyHUDScreen_Base::OnInventoryClick() { PanelEntrances::Press("InventorySystemPanel"); }
void LobbyHUDScreen_Base::OnSkillsButtonClick() { PanelEntrances::Press("SkillsPanel"); }
void LobbyHUDScreen_Base::OnCompanionOrganizeButtonClick() { PanelEntrances::Press("CompanionDetailPanel"); }
void LobbyHUDScreen_Base::OnSettingsButtonClick() { PanelEntrances::Press("SettingsPanel"); }

// Counts the timer down by this frame. True once its seconds are over; then it begins again.
static bool Tick(float& timer, float seconds) {
    if (timer > 0) {
        timer -= float(Time::delta);
        return false;
    }
    timer = seconds;
    return true;
}

// Health and mana rise every three seconds, and by the companions' bonus every second. A bonus up to 1 is a share of
// the maximum.
void LobbyHUDScreen_Base::RegenerateHealthAndMana() {
    constexpr float ownSeconds = 3, bonusSeconds = 1;
    auto added = [](float bonus, double maximum) { return bonus <= 1 ? bonus * maximum : bonus; };
    if (double before = CurHp; before < MaxHp) {
        if (Tick(hpAddTimer, ownSeconds)) CurHp += HpRegen;
        if (PetAdditionalHpRegenToPlayer > 0 && Tick(hpBuffAddTimer, bonusSeconds))
            CurHp += added(PetAdditionalHpRegenToPlayer, MaxHp);
        if (CurHp != before) m_pLobbyHUDScreen->InitializeHPSlider();  // this heals the character completely
    }
    if (float before = CurMp; before < MaxMp) {
        if (Tick(mpAddTimer, ownSeconds)) CurMp += MpRegen;
        if (PetAdditionalMpRegenToPlayer > 0 && Tick(mpBuffAddTimer, bonusSeconds))
            CurMp += float(added(PetAdditionalMpRegenToPlayer, MaxMp));
        CurMp = std::min(CurMp, MaxMp);
        if (CurMp != before) m_pLobbyHUDScreen->InitializeMPSlider();
    }
}

// --- While the guide leads a newcomer

void LobbyHUDScreen_Tutorial::Init() { g_bTutorialStart = true; }

void LobbyHUDScreen_Tutorial::OnSettingsButtonClick() {
    SoundManager::PlayButtonTapSFX();
    Guide::OfferToSkip();
}
