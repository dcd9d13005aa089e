#include "game/flow/loading/LoadingFirst.h"

#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/InitializeData.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Speed.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/loading/timerLoadingScreen.h"

using namespace GameInformation;

FIELDS(LoadingFirst, Component)

static Task All(LoadingFirst::Loads loads) {
    for (auto& load : loads) co_await load();
}

static Task ToHub() {
    forestType = ForestType::NONE;
    PartyTimescale = 1;
    monsterNeedTokill = 0;
    if (g_eAccountLoading == EBitAccountLoading::LOAD) {
        g_eAccountLoading = EBitAccountLoading::COMPLETE;
        co_await timerLoadingScreen::instance->AccountCharacterStatus();
    }
    if (!TutorialDone()) co_return;
    co_await All(LoadingFirst::companions);
    co_await All(LoadingFirst::companionTeam);
    co_await All(LoadingFirst::lobbyChecks);
}
static Task ToMap() {
    for (auto* loads : {&LoadingFirst::items, &LoadingFirst::accessories, &LoadingFirst::companions})
        co_await All(*loads);
    if (TutorialDone()) co_await All(LoadingFirst::companionTeam);
}
static Task ToStage() {
    if (TutorialDone()) co_await All(LoadingFirst::companionTeam);
    co_await InitializeData::Instance().LoadSpawnMonsterDetails(StageAvailable);
}
static Task ToRaid() {
    co_await All(LoadingFirst::companionTeam);
    if (RoomClient::Game().IsConnected()) RoomClient::Game().Disconnect();
}
static Task ToMine() { co_await All(LoadingFirst::items); }

static std::function<bool()> Set(const bool& flag) {
    return [&flag] { return flag; };
}
static void ClearRoomHold() { RoomClient::Game().Hold(false); }

std::vector<LoadingDestination>& LoadingFirst::Destinations() {
    static auto& all = *new std::vector<LoadingDestination>{
        {"Lobby", Set(ToLobby),
         [] {
             Entry = EntryImpossible = WaitEntry = CharacterSetStart = false;
             CurMap = timerLoadingScreen::Stage[0];
             bossRaidPVPType = {};
         },
         ToHub},
        {"WorldMap", Set(ToWorldMap),
         [] {
             CurMap.clear();
             ToWorldMap = false;
             IsLobbyFirstTutorialDone = true;
         },
         ToMap},
        {"CooperativeForest", [] { return (toForest || ToCooperativeForest) && forestType == ForestType::TEMPLE; },
         [] { toForest = ToCooperativeForest = false; }, ToStage},
        {"Forest", [] { return toForest || ToCooperativeForest || ToOccupationMap; },
         [] { toForest = ToCooperativeForest = false; }, ToStage},
        {"BossRaid", Set(ToBossRaid), [] { ClearRoomHold(), ToBossRaid = false; }, ToRaid},
        {"BattleTower", Set(ToBattleTower), [] { ClearRoomHold(), ToBattleTower = false; }, ToRaid},
        {"ForestBoss", Set(ToBoss), [] { ToBoss = false; }, {}},
        {"Mine", Set(ToProduction), [] { ToProduction = false; }, ToMine},
    };
    return all;
}

Ref<LoadingFirst> LoadingFirst::Add(timerLoadingScreen& screen) {
    auto step = screen.node->Add<LoadingFirst>();
    for (auto& destination : Destinations())
        if (!step->destination && destination.chosen()) step->destination = &destination;
    if (!step->destination) {
        Log("no destination was set before the loading scene; it leads to the hub");
        step->destination = &Destinations()[0];
    }
    return step;
}

void LoadingFirst::Init(timerLoadingScreen& screen) {
    m_pTimerLoadingScreen = &screen;
    SceneName = destination->scene;
    if (destination->begin) destination->begin();
    StartTask(CorRun());
}

Task LoadingFirst::CorRun() {
    bool ready = !destination->prepare;
    try {
        if (!ready) co_await destination->prepare();
        ready = true;
    } catch (const std::exception& failure) {
        if (SceneName == "Lobby") throw;
        LogError("the way to " + SceneName + " leads back: " + failure.what());
    }
    if (!ready) {
        ChangeToScene(EToScene::LOBBY);
        Scenes::Load("LoadingScreen");
        co_return;
    }
    ResetPetBuff();
    while (!m_pTimerLoadingScreen->m_bLoaindgBarComplete) co_await NextFrame();
    Scenes::Load(destination->scene);
}
