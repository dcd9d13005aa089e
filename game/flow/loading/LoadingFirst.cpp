#include "game/flow/loading/LoadingFirst.h"

#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/template/Templates.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/SceneView.h"
#include "game/battle/rules/Here.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/records/ArenaStaticData.h"
#include "game/core/stage/InitializeData.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Look.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Party.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Speed.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/LeavePlay.h"
#include "game/flow/loading/timerLoadingScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/modes/raid/RaidControls.h"
#include "game/modes/singleboss/SingleBoss.h"

using namespace GameInformation;

FIELDS(LoadingFirst, Component)

static Task All(LoadingFirst::Loads loads) {
    for (auto& load : loads) co_await load();
}

// So that its first picture comes at once.
static Task DrawVillage() {
    for (const char* seen : {"Lobby", "LobbyHUDPanel"})
        while (!SceneView::DrawAhead(*Templates::Find(seen))) co_await NextFrame();
}

// All bags and companions that are not as the server has them.
static Task Bags() {
    constexpr int all = InventoryDataHandler::everything | InventoryDataHandler::companions;
    return InventoryDataHandler::Instance().LoadInventoryData(all, false);
}

static Task ToHub() {
    forestType = ForestType::NONE;
    PartyTimescale = 1;
    monsterNeedTokill = 0;
    if (g_eAccountLoading == EBitAccountLoading::LOAD) {
        g_eAccountLoading = EBitAccountLoading::COMPLETE;
        co_await timerLoadingScreen::instance->AccountCharacterStatus();
    }
    co_await DrawVillage();
    if (!TutorialDone()) co_return;
    co_await Bags();
    co_await All(LoadingFirst::companionTeam);
    AdPopUpLevelCheck();
    co_await All(LoadingFirst::lobbyChecks);
}
static Task ToMap() {
    co_await Bags();
    if (TutorialDone()) co_await All(LoadingFirst::companionTeam);
}
Task LoadingFirst::PrepareStage() {
    if (TutorialDone()) co_await All(companionTeam);
    if (auto& screen = timerLoadingScreen::instance) screen->leadsToHub = true;
    co_await InitializeData::Instance().LoadSpawnMonsterDetails(StageAvailable);
}
static Task ToRaid() {
    co_await All(LoadingFirst::companionTeam);
    ControllerScreen_BossRaid::Listen();
    Here::room = joinBossRoom;
    if (RoomClient::Game().IsConnected()) RoomClient::Game().Disconnect();
}
static Task ToSingleBoss() {
    co_await All(LoadingFirst::companionTeam);
    co_await SingleBoss::Prepare();
}
static Task ToMine() {
    SetSwordAtlasName(SkillsDataHandler::Instance().ProductionTool());
    co_await Bags();
}
static Task ToArenaFight() {
    auto screen = timerLoadingScreen::instance;
    co_await Seconds(.1f);
    co_await Until([screen] { return screen->m_bLoaindgBarComplete; });
    Here::room = currentRoom;  // none alone
    englishMapName = SceneName;
}

static std::function<bool()> Set(const bool& flag) {
    return [&flag] { return flag; };
}
static std::function<void()> Lower(bool& flag) {
    return [&flag] { flag = false; };
}
// A battle's own loading picture comes out of the dark.
static std::function<void()> Battle(bool& flag) {
    return [&flag] {
        flag = false;
        CurMap = timerLoadingScreen::Stage[1];
        Ref<Image> panel = timerLoadingScreen::instance->loadingPanel;
        panel->color = panel->node->Child(0)->Get<Image>()->color = Black;
    };
}
static std::function<void()> Raid(bool& flag) {
    return [&flag] {
        RoomClient::Game().Hold(false);
        Battle(flag)();
        englishMapName = SceneName;
    };
}

std::vector<LoadingDestination>& LoadingFirst::Destinations() {
    static auto isStage = [] { return toForest || ToCooperativeForest || ToOccupationMap; };
    static auto& all = *new std::vector<LoadingDestination>{
        {"Lobby", [] { return ToLobby && !ToIntro; },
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
         },
         ToMap},
        {"CooperativeForest", [] { return isStage() && forestType == ForestType::TEMPLE; },
         [] {
             Battle(ToCooperativeForest)();
             isCooperativeRejoin = false;
         },
         PrepareStage},
        {"Forest", isStage, Battle(toForest), PrepareStage},
        {"BossRaid", Set(ToBossRaid), Raid(ToBossRaid), ToRaid},
        {"BattleTower", Set(ToBattleTower), Raid(ToBattleTower), ToRaid},
        {"ForestBoss", Set(ToBoss), Battle(ToBoss), ToSingleBoss},
        {"Mine", Set(ToProduction),
         [] {
             ToProduction = false;
             CurMap = timerLoadingScreen::Stage[0];
         },
         ToMine},
        {"Varov Avaz2",
         Set(ToGuildWar),
         [] {
             ToGuildWar = false;
             Here::room = channelToConnect.empty() ? "aChannel1" : channelToConnect;
             Scenes::Load(SceneName);  // at once
         },
         {}},
        {"ArenaLobby", Set(ArenaStaticData::ToArenaLobby), Lower(ArenaStaticData::ToArenaLobby), {}},
        {"ArenaField", Set(ArenaStaticData::ToArenaField), Lower(ArenaStaticData::ToArenaField), ToArenaFight},
        {"Intro", Set(ToIntro),
         [] {
             ToIntro = false;
             g_eAccountLoading = EBitAccountLoading::NONE;  // the character comes after it
         },
         [] { return timerLoadingScreen::instance->ToIntroScene(); }},
    };
    return all;
}

Ref<LoadingFirst> LoadingFirst::Add(timerLoadingScreen& screen, std::string_view scene) {
    auto step = screen.node->Add<LoadingFirst>();
    for (auto& destination : Destinations())
        if (!step->destination && (scene.empty() ? destination.chosen() : scene == destination.scene))
            step->destination = &destination;
    if (!step->destination) {
        Log("no destination was set before the loading scene; it leads to the hub");
        step->destination = &Destinations()[0];
    }
    return step;
}

void LoadingFirst::EnterStage() {
    toForest = false;
    SceneName = "Forest", CurMap = timerLoadingScreen::Stage[1];
    myPhotonView = {};
    ResetPetBuff();
    Scenes::Load(SceneName);
}

void LoadingFirst::Init(timerLoadingScreen& screen) {
    m_pTimerLoadingScreen = &screen;
    SceneName = destination->scene;
    myPhotonView = {};
    if (destination->begin) destination->begin();
    StartTask(CorRun());
}

Task LoadingFirst::CorRun() {
    std::string trouble;
    try {
        if (destination->prepare) co_await destination->prepare();
    } catch (const std::exception& failure) {
        LogError("The way to " + std::string(destination->scene) + " leads back. " + failure.what());
        trouble = failure.what();
    }
    if (!trouble.empty()) {
        if (SceneName == "Lobby") co_return timerLoadingScreen::Error(trouble);
        ChangeToScene(EToScene::LOBBY);
        LeavePlay::KeepMessage();
        Scenes::Load("LoadingScreen");
        co_return;
    }
    ResetPetBuff();
    while (!m_pTimerLoadingScreen->m_bLoaindgBarComplete) co_await NextFrame();
    Scenes::Load(destination->scene);
}
