// From a chosen stage into battle: stamina is asked for and paid, then the loading screen takes over.
#include "engine/data/Format.h"
#include "engine/device/Device.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Controls.h"
#include "game/battle/rules/Here.h"
#include "game/core/records/PartyState.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/loading/ReturnToLobbyHandler.h"
#include "game/items/companions/TeamAnswers.h"
#include "game/modes/worldmap/WorldMapStartScreen.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/DynamicYesPopUpScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;
using Question = DynamicYesNoConfirmationScreen;

// Nothing was started: the panel can be used again.
static void StayHere() {
    OnReplayButtonClick = false;
    WorldMapStartScreen::stamina = 0;
    if (auto panel = UIScreenManager::Instance()->Open<WorldMapStartScreen>("WorldMapStartPanel"))
        panel->startObject->interactable = true;
}

static const bool answered[] = {Question::Yes(&Question::isUseStardustWorldMapStart,
                                              [](Question& question) {
                                                  question.OnBack();
                                                  WorldMapStartScreen::stamina = 1;
                                                  WorldMapStartScreen::StartChecking();
                                              }),
                                Question::No(&Question::isUseStardustWorldMapStart, [](Question&) { StayHere(); })};

static void EndRun() {
    ChargingEnd = 1;  // the village tells why
    IsCharging = false;
    ReturnToLobbyHandler::Run();
    Scenes::Load("LoadingScreen");
}

static void Enter() {
    OnReplayButtonClick = false;
    if (PartyLink::partyState == PartyState::NONE) {  // who fights alone needs no room
        Here::room.clear();
        if (RoomClient::Game().IsConnected()) RoomClient::Game().Disconnect();
    }
    ChangeToScene(EToScene::FOREST);
    if (WorldMapStartScreen::tellStory && WorldMapStartScreen::tellStory()) return;
    Scenes::Load("LoadingScreen");
}

static Task Pay() {
    bool withStardust = WorldMapStartScreen::stamina == 1;
    int missing = PlayerRequiredStamina - PlayerStamina;
    Answer paid = co_await Ask({.script = "UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina",
                                .root = "CharacterUseStamina",
                                .form = {{"stage", std::to_string(StageAvailable)}, {"use", withStardust ? "1" : "0"}},
                                .bags = withStardust ? 8 : 0,  // stardust lies among the materials
                                .take = [](const JSONNode& data) {
                                    if (data.HasKey("stamina")) PlayerStamina = data["stamina"].AsInt();
                                }});
    if (!paid) co_return StayHere();
    if (withStardust) PlayerStardust -= missing, PlayerStamina = 0;
    WorldMapStartScreen::stamina = 0;
    FirebaseAnalyticsManager::SelectContent(2);
    SoundManager::PlaySFXDontDestroy("StartButton");
    Enter();
}

void WorldMapStartScreen::WorldMapStartFunction() {
    if (!Device::Online() || Scenes::Active() == "LoadingScreen") return;
    stamina = 0;
    if (PartyLink::partyState == PartyState::MEMBER) return StartChecking();  // the leader has paid
    if (PartyLink::partyState == PartyState::MASTER) {
        if (IsCharging) return EndRun();
        return partyStart ? partyStart() : StayHere();
    }
    int missing = PlayerRequiredStamina - PlayerStamina;
    if (!IsUpgradeEquipmentTutorialDone || missing <= 0) return StartChecking();
    if (PlayerStardust >= missing) {
        auto question = Question::Ask("");
        question->isLeakStamina = question->isUseStardustWorldMapStart = true;
        return question->InitializeMessage(Format(
            Localization::Localize(
                "You do not have enough stamina. Do you wish to use {0} Stamina + {1} Stardustto continue?"),
            PlayerStamina, missing));
    }
    if (IsCharging) return EndRun();
    StayHere();
    DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Stamina, {}, -10);
}

void WorldMapStartScreen::StartChecking() {
    if (TutorialDone() && !IsCharging && !OnReplayButtonClick) CompanionTeam::Save();
    if (PartyLink::partyState == PartyState::NONE && TutorialDone())
        CoroutineHandler::Instance()->RunCoroutine(Pay());
    else
        Enter();
}

void WorldMapStartScreen::StartRun() {
    if (PlayerStamina < PlayerRequiredStamina) return DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Stamina);
    IsCharging = isAutoRepeat = true;
    SetisAutoPlay(true);
    WorldMapStartFunction();
}
