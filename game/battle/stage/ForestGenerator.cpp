#include "game/battle/stage/ForestGenerator.h"

#include "engine/core/Time.h"
#include "engine/device/Device.h"
#include "engine/template/Templates.h"
#include "engine/ui/Controls.h"
#include "game/assets/MemoryManager.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/player/PlayerController_CameraManager.h"
#include "game/battle/results/ForestStageClear.h"
#include "game/battle/results/GameOverScreen.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/rules/StageTime.h"
#include "game/battle/spawn/CooperativeDungeonSpawnPoint.h"
#include "game/battle/spawn/FollowLayer.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/records/PartyState.h"
#include "game/core/reports/StatusReports.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Display.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Party.h"
#include "game/core/state/PlayTime.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Speed.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/Save.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/net/ServerFunction.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(ForestGenerator, GeneratorParent, objLoadingScreen, Controllerjoystick, bossRaidHP, bossBuffIcon, timeAttack,
       BossRaidListText, limitedAreas, spawnPoints)

// --- The stage

void ForestGenerator::OnCreated() {
    const Mode& mode = Mode::Now();
    forestGenerator = this;
    m_pCore = mode.core(*this);
    auto& worn = EquipmentDataHandlerVer2::Instance();
    Pot1_ID = worn.potionSlotOne.itemData->itemID;
    Pot2_ID = worn.potionSlotTwo.itemData->itemID;
    worn.potionSlotOne.pause = worn.potionSlotTwo.pause = 0;
    stageName = mapName + " - " + std::to_string(StageAvailable % GameManager::MAX_STAGE + 1);
    InBattleArea = true;
    Layout = 3;  // drawing order for the next figure of another player
    Device::KeepScreenOn(true);
    constexpr bool fromLobby = false;
    UpdateCharacter_Playtime(fromLobby);
    if (Controllerjoystick) Controllerjoystick->SetActive(true);
    StartTask(LoadingScreen());
}

void ForestGenerator::OnFirstFrame() {
    m_pForestStageClear = node->Add<ForestStageClear>();
    Character_Location = stageName;
    OnReplayButtonClick = false;
    PartyTotalPlayerAfterFinishStage = 0;
    InitSkillSlot();
    m_pCore->Init();
}

bool ForestGenerator::IsTimeStopped() const { return isPause && Here::IsSolo() && Mode::Now().allowsPause; }

// Whether a panel covers a fight, so that the player could not defend himself. After his death the fight goes on, but
// not while he pays for a revival: he must not win meanwhile.
static bool IsFightCoveredByPanel(const ForestGenerator& stage) {
    auto screens = UIScreenManager::Instance();
    if (screens->IsVisible("LoadingWindowPanel2") || screens->IsVisible("LoadingWindowPanel")) return true;
    const bool goesOnInPause = !Mode::Now().allowsPause;
    if (stage.isPause && goesOnInPause) return false;
    auto hud = screens->GetActiveScreen("ForestHUDPanel");
    auto inReach = screens->TappableScreens();
    const bool isFightInReach = !hud || inReach.Contains(hud);
    if (isFightInReach) return false;
    const bool isDead = inReach[inReach.Count() - 1]->ScreenName() == "GameOverPanel";
    return !isDead || GameOverScreen::IsRevivalPending();
}

void ForestGenerator::OnFrame() {
    if (Here::Waiting()) {
        if (IsFightOver()) InputExitForest();  // the room may have closed, but the back key must still work
        return;
    }
    const bool playsElsewhere = MemoryManager::CheckDualLoginPeriodically(*this);
    if (playsElsewhere && !isPause) SetPaused(true);  // the game ends in a moment
    const bool fightsAlone = entranceComplete && !IsFightOver() && Here::IsSolo();
    const bool isTimeStopped = fightsAlone && IsFightCoveredByPanel(*this);
    StageTime::Slow(StageTime::CoveredByPanel, isTimeStopped ? 0.f : 1.f);
    StageTime::Refresh();
    m_pCore->Run();
}

void ForestGenerator::OnDestroyed() {
    StageTime::Leave();
    isStartLoading = InBattleArea = false;
    for (auto* all : {&Summon, &AllEnemyPool})
        for (auto& one : *all)
            if (one) one->Destroy();
    monsterKinds.clear();
    monsterCountsByWave.clear();
    GeneratorParent::OnDestroyed();
}

void ForestGenerator::OnQuit() {
    if (PartyLink::partyState != PartyState::NONE && PartyLink::EmitLeaveParty) PartyLink::EmitLeaveParty();
    CoroutineHandler::Instance()->RunCoroutine(SavePlayerStat::UpdatePlayerStatusOffline());
    constexpr bool fromLobby = false;
    Guard("play time", [] { UpdateCharacter_Playtime(fromLobby); });
}

void ForestGenerator::AddEventPoint(int nPoint) { m_pCore->AddEventPoint(nPoint); }
void ForestGenerator::SlowMotionWhenDying() { m_pCore->SlowMotionWhenDying(); }
void ForestGenerator::GameOver() { m_pCore->GameOver(); }

// --- What all cores do

bool ForestGenerator_Base::UpdatePlayerState() {
    if (driver.enableEscape) driver.InputExitForest();
    if (!driver.entranceComplete) return false;
    driver.UpdatePetUseSkill();
    driver.UpdateHPMP();
    driver.UpdatePotionSlot();
    driver.UpdateAutoPotion();
    driver.UpdateAttackCombo();
    return true;
}

void ForestGenerator_Base::Run() {
    if (!UpdatePlayerState()) return;
    UpdateEndTime();
    driver.IsClearForest();
}

// The clock stops once the stage is won, even while its panels still open.
void ForestGenerator_Base::UpdateEndTime() {
    if (!driver.IsFightOver()) driver.clearTime += Time::delta;
}

void ForestGenerator_Dungeon::Run() {
    ForestGenerator_Base::Run();
    // a second time in this frame: the clock of dungeons runs twice as fast
    if (driver.entranceComplete) UpdateEndTime();
}

// The slow motion is divided by the speed that the player has chosen, so that it looks the same at every speed.
void ForestGenerator_Dungeon::SlowMotionWhenDying() { StartLastKillSlowMotion(.13f / StageTime::Chosen()); }

Ref<ActiveScreen> ForestGenerator_Dungeon::ShowResult(const char* panel) {
    if (!Templates::Find(panel)) {
        LeaveStage::ReturnToVillage();
        return nullptr;
    }
    auto screens = UIScreenManager::Instance();
    screens->ForceHide("GameOverPanel");  // the others have won while this player was dead
    screens->Show(panel);
    if (auto hud = screens->GetActiveScreen("ForestHUDPanel")) hud->node->SetActive(false);
    return screens->GetActiveScreen(panel);
}

// --- Between two walls

Mode ForestGenerator_Bounded::BaseMode(ForestType type) {
    return {.type = type,
            .spawnerClass = "EnemySpawn_DailyDungeon",
            .camera = PlayerController_Camera::New<BoundedCamera, 12.f, 38.f>,
            .allowsSpeedChoice = false,
            .hasSingleTile = true,
            .field = {5, 39.5f},
            .monsters = {5, 39.5f},
            .place = [](int) { return 25.f; },
            .leaveQuestionText = [] { return Localization::Localize("Leave this fight? You'll lose this entry."); }};
}

void ForestGenerator_Bounded::Run() {
    ForestGenerator_Dungeon::Run();
    auto ownCharacter = PlayerController::playerController();
    if (!driver.entranceComplete || !ownCharacter || isPlayerCharacterSetting) return;
    isPlayerCharacterSetting = true;
    PlaceAtStart(ownCharacter->parent);
    constexpr Vec2 aboveBoss{30, -98};  // there is no strip with monsters, so the title has room above a boss's name
    if (driver.StageNameLabel) driver.StageNameLabel->node->SetAnchoredPosition(aboveBoss);
}

// At the left end of the only tile. Members of a party stand side by side.
void ForestGenerator_Bounded::PlaceAtStart(Ref<Node> player) {
    constexpr int tile = 1;
    constexpr float leftEnd = -20, apart = 1.5f;
    FollowLayerManager::SetPlayerLayer(player, tile);
    Vec3 at = player->LocalPosition();
    player->SetLocalPosition({leftEnd + apart * float(MyPartyIndex), at.y, at.z});
}

void ForestGenerator_Bounded::GameOver() {
    if (driver.IsFightOver()) return;  // the fight was won meanwhile
    UIScreenManager::Instance()->Show("GameOverPanel");
    ForestGenerator_Base::GameOver();
}

void ForestGenerator_Bounded::OnFightEnded(bool won) {
    if (won) driver.StartTask(LoadAndShowResult());
}

int ForestGenerator_Base::Companions() const {
    return PetPVEEquipmentDataHandler::Instance().petEquipSlotArray.Count();
}

std::string ForestGenerator_Base::Title() const { return MapFullName(); }

void ForestGenerator_Base::GameOver() {  // tells the server how many potions were drunk
    if (ServerFunction::Has<Save_Instance>())
        CoroutineHandler::Instance()->RunCoroutine(ServerFunction::Save().SavePotion());
}
