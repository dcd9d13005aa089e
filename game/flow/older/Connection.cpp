#include "game/flow/older/Connection.h"

#include "engine/ui/Graphics.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/ChatLink.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Display.h"
#include "game/core/state/PlayTime.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/flow/DatabaseChecker.h"
#include "game/flow/LeavePlay.h"
#include "game/flow/Ways.h"
#include "game/flow/loading/timerLoadingScreen.h"
#include "game/flow/title/AssetManager.h"
#include "game/net/WWWUtility.h"

using namespace GameInformation;

FIELDS(NetworkChecker, SingletonParent)
FIELDS(ErrorTimer, SingletonParent)
FIELDS(ConnectionErrorScreen, Component, panel)
CALLS(ErrorTimer, TimeOut)
CALLS(ConnectionErrorScreen, OnReconnectButtonClick, OnCloseButtonClick)

static void PauseStage(bool on) {
    if (auto& stage = GeneratorParent::forestGenerator) stage->isPause = on;
}

void NetworkChecker::OnCreated() {
    instance = this;
    DatabaseChecker::Instance().InitializeDefaultValues();
}
void NetworkChecker::ErrorOnServer() {
    auto& flags = DatabaseChecker::Instance();
    if (!flags.isConnectedToInternet || !flags.isConnectedToServer) return;
    Log("ErrorOnServer : DatabaseChecker");
    flags.isConnectedToServer = false;
    flags.isStopConnectingToServer = true;
    if (InBattleArea) PauseStage(true);
}

Task timerLoadingScreen::TimeIn_Online() {
    if (DatabaseChecker::HasStoppedConnecting()) co_return;
    co_await WWWUtility::Post("UpdatePlayerStatus/renew_PlayerStatus_Online_TimeIn",
                              {{"uuid", userUniqueID}, {"chnum", std::to_string(CharacterPlayer)}},
                              [](const std::string& text) {
                                  if (auto timer = ErrorTimer::Get(); timer->IsDone()) timer->ErrorStop();
                                  JSONNode answer;
                                  int code = JSON::Parse(text, "statusOnlineTimeln", answer);
                                  if (code == 0 || code == 2) NetworkChecker::ErrorOnServer();
                              });
}

void ErrorTimer::ErrorStart(float waitTime) {
    isDone = true;
    CallLater("TimeOut", waitTime);
}
void ErrorTimer::ErrorStop() {
    StopAllTasks();
    isDone = false;
    CancelDelayedCalls("TimeOut");
}
void ErrorTimer::TimeOut() {
    CancelDelayedCalls("TimeOut");
    ChatLink::AddChat("Error", Localization::Localize("The connection to the server is unstable. please try again."));
    if (Scenes::Active() == "LoadingScreen") return LeavePlay::GoWithoutSaving(LeavePlay::To::Characters);
    Ways::To("Lobby");
}

void ConnectionErrorScreen::OnReconnectButtonClick() {
    panel->node->SetActive(false);
    DatabaseChecker::Instance().InitializeDefaultValues();
    if (InBattleArea)
        PauseStage(false);
    else if (BattleLoading && !TapLoading)
        ReconnectBattleLoading = true;
    else if (AssetLoading && !TapLoading && AssetManager::Instance())
        AssetManager::Instance()->ReconAssetManager();
}
void ConnectionErrorScreen::OnCloseButtonClick() {
    UpdateCharacter_Playtime(false);
    panel->node->SetActive(false);
}
