#include "game/flow/loading/LoadingFirst.h"

#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/template/Templates.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/SceneView.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/figure/Outfit.h"
#include "game/core/stage/MonsterRequests.h"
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
#include "game/flow/Ways.h"
#include "game/flow/loading/timerLoadingScreen.h"
#include "game/items/equipment/WornLook.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/modes/raid/RaidControls.h"
#include "game/modes/singleboss/SingleBoss.h"
#include "game/net/WWWUtility.h"

using namespace GameInformation;

FIELDS(LoadingFirst, Component)

static Task LoadCompanionTeam() {
    const LoadingFirst::Loads loaders = LoadingFirst::companionTeamLoaders;
    for (auto& load : loaders) co_await load();
}

// Loads the pictures of these .ui templates, so that the scene's first frame is not late.
static Task PreloadArt(std::vector<const char*> names) {
    for (const char* name : names) {
        Ref<Node> pattern = Templates::Find(name);
        bool isReady = false;
        while (!isReady) {
            co_await NextFrame();
            isReady = SceneView::PreloadArt(*pattern);
        }
    }
}

// Loads the bags and companions that have changed on the server.
static Task LoadChangedBags() {
    constexpr int all = InventoryDataHandler::everything | InventoryDataHandler::companions;
    constexpr bool opensLoadingWindow = false;
    return InventoryDataHandler::Instance().LoadInventoryData(all, opensLoadingWindow);
}

// While this object exists, a request that gets no answer is given up after three tries, without a message. The village
// then opens without that data, and asks for it at the next entry. The same limit holds for all other requests that
// begin meanwhile.
struct LimitedRetries {
    const int usualPatience = WWWUtility::patience;
    const std::function<void()> usualMessage = WWWUtility::onRequestGivenUp;
    LimitedRetries() {
        WWWUtility::patience = 3;
        WWWUtility::onRequestGivenUp = {};
    }
    ~LimitedRetries() {
        WWWUtility::patience = usualPatience;
        WWWUtility::onRequestGivenUp = usualMessage;
    }
};

static Task LoadIfPossible(std::function<Task()> load) {
    try {
        co_await load();
    } catch (const std::exception& failure) {
        LogError(std::string("The village opens without this: ") + failure.what());
    }
}

// What the village can open without.
static Task LoadOptionalLobbyData() {
    timerLoadingScreen::instance->toleratesBadAnswers = true;  // from here on a bad answer is only logged
    LimitedRetries fewRetries;
    const LoadingFirst::Loads loaders = LoadingFirst::optionalLobbyLoaders;
    for (auto& load : loaders) co_await LoadIfPossible(load);
}

static Task PrepareHub() {
    // Both may still have the last fight's values.
    PartyTimescale = 1;
    monsterNeedTokill = 0;
    if (g_eAccountLoading == EBitAccountLoading::LOAD) {
        g_eAccountLoading = EBitAccountLoading::COMPLETE;
        co_await timerLoadingScreen::instance->AccountCharacterStatus();
    }
    co_await PreloadArt({"Lobby", "LobbyHUDPanel"});
    Pages::See(*Outfit::Own().Portrait().operator->());  // draws the portrait, which is in no template
    if (!TutorialDone()) co_return;
    // Already now: over a slow line, the village would open long before its player.
    RoomClient::Game().Connect(Ways::roomVersion);
    co_await LoadChangedBags();
    co_await LoadCompanionTeam();
    AdPopUpLevelCheck();  // chooses the package that is offered at the character's level
    co_await LoadOptionalLobbyData();
}
static Task PrepareIntro() {
    co_await timerLoadingScreen::instance->ToIntroScene();
    co_await PreloadArt({"Intro"});
}
static Task PrepareMap() {
    co_await LoadChangedBags();
    if (TutorialDone()) co_await LoadCompanionTeam();
    UpdateCharacterLook();  // the character may still hold the mine's tool
}
Task LoadingFirst::PrepareStage() {
    if (TutorialDone()) co_await LoadCompanionTeam();
    if (auto& screen = timerLoadingScreen::instance) screen->toleratesBadAnswers = true;
    co_await LoadSpawnMonsterDetails(StageAvailable);
}
static Task PrepareRaid() {
    co_await LoadCompanionTeam();
    ControllerScreen_BossRaid::ListenForRaidEvents();
}
static Task PrepareSingleBoss() {
    co_await LoadCompanionTeam();
    co_await SingleBoss::Prepare();
}
static Task PrepareMine() {
    SetSwordAtlasName(SkillsDataHandler::Instance().MiningToolName());  // the character holds it in place of the sword
    co_await LoadChangedBags();
}
static Task PrepareGuildWar() {
    co_await NextFrame();  // otherwise the new field would be told that the last connection has ended
    Scenes::Load(SceneName);
}

// Before a battle the loading screen's picture is black.
static void BeginFight() {
    CurMap = timerLoadingScreen::Stage[1];
    timerLoadingScreen::instance->ShowBlack();
}
static void BeginRaid() {
    BeginFight();
    englishMapName = SceneName;
}

// Ends what the player may have left unfinished elsewhere.
static void BeginHub() {
    Entry = EntryImpossible = WaitEntry = false;  // whether party members are in a fight that the player can join
    CharacterSetStart = false;
    CurMap = timerLoadingScreen::Stage[0];
    bossRaidPVPType = {};
}

// `begin` runs when loading begins, `prepare` before the scene is loaded.
std::vector<LoadingDestination>& LoadingFirst::Destinations() {
    static auto& all = *new std::vector<LoadingDestination>{
        {.scene = "Lobby", .begin = BeginHub, .prepare = PrepareHub},
        {.scene = "WorldMap", .begin = [] { CurMap.clear(); }, .prepare = PrepareMap},
        {.scene = "CooperativeForest", .begin = BeginFight, .prepare = PrepareStage, .isFight = true},
        {.scene = "Forest", .begin = BeginFight, .prepare = PrepareStage, .isFight = true},
        {.scene = "BossRaid", .begin = BeginRaid, .prepare = PrepareRaid, .isFight = true},
        {.scene = "BattleTower", .begin = BeginRaid, .prepare = PrepareRaid, .isFight = true},
        {.scene = "ForestBoss", .begin = BeginFight, .prepare = PrepareSingleBoss, .isFight = true},
        {.scene = "Mine", .begin = [] { CurMap = timerLoadingScreen::Stage[0]; }, .prepare = PrepareMine},
        {.scene = "Varov Avaz2", .prepare = PrepareGuildWar, .isFight = true},
        {.scene = "ArenaLobby"},
        {.scene = "ArenaField", .begin = [] { englishMapName = SceneName; }, .isFight = true},
        // The character is loaded after the intro.
        {.scene = "Intro", .begin = [] { g_eAccountLoading = EBitAccountLoading::NONE; }, .prepare = PrepareIntro},
    };
    return all;
}

Ref<LoadingFirst> LoadingFirst::Add(timerLoadingScreen& screen) {
    auto step = screen.node->Add<LoadingFirst>();
    for (auto& destination : Destinations())
        if (SceneName == destination.scene) step->destination = &destination;
    if (!step->destination) Fail("no way leads to " + SceneName);
    return step;
}

void LoadingFirst::EnterStage() {
    timerLoadingScreen::partBeforeFight = 0;  // the fight's loading bar begins at its start
    CurMap = timerLoadingScreen::Stage[1];
    myPhotonView = {};
    ResetPetBuff();  // the companions' bonuses of the last fight
    Scenes::Load(SceneName);
}

void LoadingFirst::Init(timerLoadingScreen& screen) {
    m_pTimerLoadingScreen = &screen;
    myPhotonView = {};
    if (destination->begin) destination->begin();
    StartTask(CorRun());
}

Task LoadingFirst::CorRun() {
    std::string whyImpossible;
    try {
        if (destination->prepare) co_await destination->prepare();
    } catch (const std::exception& failure) {
        LogError("The way to " + std::string(destination->scene) + " leads back. " + failure.what());
        whyImpossible = failure.what();
    }
    if (!whyImpossible.empty()) {
        if (SceneName == "Lobby") co_return timerLoadingScreen::Error(whyImpossible);
        LeavePlay::KeepMessageForNextScene();
        co_return Ways::To("Lobby");
    }
    ResetPetBuff();  // the companions' bonuses of the last fight
    while (!m_pTimerLoadingScreen->m_bLoaindgBarComplete) co_await NextFrame();
    Scenes::Load(destination->scene);
}
