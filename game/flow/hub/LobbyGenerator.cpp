#include "game/flow/hub/LobbyGenerator.h"

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/data/JsonValue.h"
#include "engine/device/Device.h"
#include "engine/net/events/EventClient.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "game/assets/MemoryManager.h"
#include "game/core/records/PartyState.h"
#include "game/core/reports/PlayerLocation.h"
#include "game/core/reports/StatusReports.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Display.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Party.h"
#include "game/core/state/PlayTime.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/loading/timerLoadingScreen.h"
#include "game/net/OlderRequest.h"
#include "game/ui/BackKey.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/DynamicYesPopUpScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(LobbyGenerator, Component, LobbyObjects1, CooperativeLobbyObjects)

// Play time is counted from the player's first moment in the village.
constexpr bool sinceVillage = true;

void LobbyGenerator::OnCreated() {
    if (instance) return node->Destroy();
    instance = this;
    RoomClient::Game().AddReceiver(this, this);
    if (timerLoadingScreen::FromCharSelToLobby)
        lobbyEnterTime = float(Time::RealSecondsSinceStart());
    else
        UpdateCharacter_Playtime(sinceVillage);
    if (SceneName == "Lobby") Character_Location = "Lobby";
    Device::KeepScreenOn(true);
    SoundManager::PlayBGM("BGM2Lobby");
}
void LobbyGenerator::OnDestroyed() {
    if (instance == this) instance = {};
}

// Whether the player comes from the character selection counts for one village only.
static void TakeArrivalFlag(LobbyGenerator& village) {
    if (timerLoadingScreen::FromCharSelToLobby) village.isFromCharSelToLobby = true;
    timerLoadingScreen::FromCharSelToLobby = false;
}

void LobbyGenerator::OnFirstFrame() {
    Time::scale = 1;
    if (LobbyObjects1) LobbyObjects1->SetActive(!toCooperativeLobby);
    if (CooperativeLobbyObjects) CooperativeLobbyObjects->SetActive(toCooperativeLobby);
    constexpr int firstStages = 10;  // their best combos only count until the next visit to the village
    std::fill_n(MaxCombo.begin(), std::min(firstStages, MaxCombo.Count()), 0);
    TakeArrivalFlag(*this);
    PlayerLocation::Instance()->Init();
}

static const bool autoAdvanceMessageRegistered = [] {
    LobbyHUDScreen::onShown.push_back([](LobbyHUDScreen& hud) {
        hud.StartTask([]() -> Task {
            co_await FrameEnd();  // waits, because the village's panel closes all others while it opens
            LobbyGenerator::ShowWhyAutoAdvanceEnded();
        }());
    });
    return true;
}();
void LobbyGenerator::ShowWhyAutoAdvanceEnded() {
    static constexpr const char* reasons[] = {"Insufficient Stamina.",
                                              "NO_SPACE_WEAPON_INVENTORY",
                                              "NO_SPACE_ARMOR_INVENTORY",
                                              "NO_SPACE_CONSUMABLE_INVENTORY",
                                              "NO_SPACE_MARTERIAL_INVENTORY",
                                              "Companion Inventory is full. Reward Companion cannot be received.",
                                              "You have better gear in your bag. Put it on first."};
    constexpr int noStamina = 1, betterGear = int(std::size(reasons));
    int reason = std::exchange(ChargingEnd, 0);
    if (reason < 1 || reason > int(std::size(reasons))) return;
    std::string message =
        Localization::Localize(reasons[reason - 1]) + Localization::Localize("\\nAdvance Forward! is over.");
    if (reason == betterGear) return void(DynamicErrorScreen::Say(message));
    // The popup also leads to a shop, where the player can buy stamina or slots.
    DynamicYesPopUpScreen::Open(reason == noStamina ? DynamicYesPopUpScreen::Stamina : DynamicYesPopUpScreen::Other);
    if (auto popup = UIScreenManager::Instance()->Open<DynamicYesPopUpScreen>("DynamicYesPopUpPanel"))
        popup->InitializeRichMessage(message);
}

Task LobbyGenerator::LoadingScreen() {
    auto& cover = *objTimerLoadingScreen;
    cover.loadingSlider->SetValue(1);
    cover.loadingText->text = cover.loadingTextName->text + " 100%";
    co_await Seconds(.5);
    TakeArrivalFlag(*this);
    objLoadingScreen->Destroy();
}

void LobbyGenerator::CallCloseMessage() {
    StartTask(OlderRequest::Post("UpdatePlayerData_SP/EventMessage/CloseMessage", {}, [](const std::string& answer) {
        if (answer == "0") IsEventImageShow = false;
    }));
}

void LobbyGenerator::OnFrame() {
    const bool playsElsewhere = MemoryManager::CheckDualLoginPeriodically(*this);
    if (playsElsewhere) {  // the game ends in a moment
        if (auto hud = UIScreenManager::Instance()->Open<LobbyHUDScreen>("LobbyHUDPanel"))
            hud->hudContainer->SetActive(false);
        return;
    }
    if (Input::BackPressed() && Scenes::Active() != "LoadingScreen") AskToExit();
}

void LobbyGenerator::AskToExit() {
    if (BackKey::CloseTopmostWindow()) return;
    if (auto hud = UIScreenManager::Instance()->Open<LobbyHUDScreen>("LobbyHUDPanel"); hud && hud->FoldMenus()) return;
    DynamicYesNoConfirmationScreen::AskToLeave();
}

// --- Ending a trade when the player leaves the village

static void CancelTradeInvitation() {  // if the other player has not answered it yet
    if (Scenes::Active() != "Lobby" || !TradeIDNord || Trading) return;
    JsonValue trade;
    trade["invite"] = TradeInviteName;
    trade["target"] = TraderTargetName;
    trade["tradeId"] = TradeIDNord;
    trade["leave"] = 1;
    EventClient::Game().Emit("TRADE_INVITE_CANCEL", trade.Text());
}
enum class TradeEnd { PlayerLeaves, ConnectionLost };
static void EndTrade(TradeEnd why) {
    if (!Trading) return;
    JsonValue trade;
    trade["tradeId"] = TradeIDNord;
    trade["photon"] = int(why);
    EventClient::Game().Emit("TRADE_EXIT", trade.Text());
}
static const bool tradeResetRegistered = ResetOnPlaceChange([] {
    CancelTradeInvitation();
    EndTrade(TradeEnd::PlayerLeaves);
});

void LobbyGenerator::OnDisconnected() { EndTrade(TradeEnd::ConnectionLost); }

void LobbyGenerator::OnQuit() {
    StateResets::RunPlaceResets();
    Out();
}

void LobbyGenerator::Out() {
    if (PartyLink::partyState != PartyState::NONE && PartyLink::EmitLeaveParty) PartyLink::EmitLeaveParty();
    CoroutineHandler::Instance()->RunCoroutine(SavePlayerStat::UpdatePlayerStatusOffline());
    UpdateCharacter_Playtime(sinceVillage);
}
