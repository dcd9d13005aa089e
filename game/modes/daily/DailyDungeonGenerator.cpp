// The daily dungeon: the day's monsters once, then the server says what they were worth.
#include "game/battle/player/PlayerController.h"
#include "game/battle/player/PlayerController_CameraManager.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/spawn/FollowLayer.h"
#include "game/battle/stage/DungeonRewards.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Stage.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

class DailyDungeonGenerator : public ForestGenerator_Dungeon {
public:
    using ForestGenerator_Dungeon::ForestGenerator_Dungeon;

    void Run() override {
        ForestGenerator_Dungeon::Run();
        if (driver.entranceComplete && !std::exchange(isPlayerCharacterSetting, true)) SetPlayer();
    }

    // Who leads makes the monsters. Every player of a party has companions to bring.
    void SpawnWave() override {
        if (Here::Leads()) return driver.StartWave();
        if (auto spawn = EnemySpawn::enemySpawn())
            driver.StartTask(spawn->CheckMaxSpawnCount(driver.m_wavePositionCount));
    }

    void UpdateEndTime() override {
        ForestGenerator_Base::UpdateEndTime();
        if (!std::exchange(IsEndTime, false)) return;
        CoroutineHandler::Instance()->RunCoroutine(DailyDungeonClear(driver.clearTime));
        auto own = PlayerController::playerController();
        if (own && PartyLink::partyState != PartyState::NONE)
            Here::Tell(*own, "PartyStageClearCheck", {monsterNeedTokill});
    }

    void GameOver() override {
        auto screens = UIScreenManager::Instance();
        if (!screens->IsVisible("DailyDungeonClearPanel")) screens->Show("GameOverPanel");
        ForestGenerator_Base::GameOver();
    }

private:
    static Task DailyDungeonClear(float clearTime) {
        auto rewards = std::make_shared<List<DungeonReward>>();
        if (DungeonRewards::ofDay) co_await DungeonRewards::ofDay([=](DungeonReward reward) { rewards->Add(reward); });
        if (PartyLink::DestroyParty && PartyLink::DestroyParty()) co_return;
        ShowResult("DailyDungeonClearPanel");
        if (DungeonRewards::show) DungeonRewards::show(clearTime, *rewards);
    }

    // At the near end of its tile.
    void SetPlayer() {
        constexpr float start = -20;
        auto own = PlayerController::playerController();
        if (!own) return;
        FollowLayerManager::SetPlayerLayer(own->parent, 1);
        Vec3 at = own->parent->LocalPosition();
        own->parent->SetLocalPosition({start, at.y, at.z});
    }

    bool isPlayerCharacterSetting = false;
};

static const bool here = Mode::Add({.type = ForestType::DAILYDUNGEON,
                                    .core = Mode::New<DailyDungeonGenerator>,
                                    .spawner = "EnemySpawn_DailyDungeon",
                                    .camera = PlayerController_Camera::New<StripCamera, 18.f, 26.4f>,
                                    .walk = {-25.73f, 20.60262f}});
