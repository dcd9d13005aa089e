// The fight at the chaos gate: monsters come without end, for points, until the player or the castle falls.
#include "engine/template/Templates.h"
#include "game/battle/player/PlayerController_CameraManager.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/modes/chaosgate/ChaosGateData.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

class ForestGenerator_ChaosGate : public ForestGenerator_Dungeon {
public:
    using ForestGenerator_Dungeon::ForestGenerator_Dungeon;

    void Init() override {
        run.Init();
        driver.StartTask(Cor_UpdateChaosGate());
    }

    void SpawnWave() override {}  // here monsters come at intervals, see `Cor_UpdateChaosGate`

    void OnFightEnded(bool) override {
        run.m_eGateState = ChaosGateData::GAMEOVER;
        run.m_fTime = driver.clearTime / 2;  // the stage's clock runs twice as fast as real time
        driver.StopMonsters();
        TopNotificationManager::Hide();  // the message would cover the result
        ShowResult("ChaosGateClearPanel");
    }

    void GameOver() override {
        ForestGenerator_Base::GameOver();
        driver.End(false);
    }

    Task MonsterDying(float timeAnim, Ref<Node> monster) override {
        const int kind = KindOf(*monster->Get<EnemyInfo>());
        co_await ForestGenerator_Dungeon::MonsterDying(timeAnim, monster);  // a monster counts once it has fallen down
        run.fallen.resize(monsterKinds.size() + 1);
        run.fallen[kind]++;
    }

    void AddEventPoint(int nPoint) override {
        run.m_nChaosGatePoint += nPoint;
        run.m_nCurChaosKill++;
        run.m_nReachWave = run.m_nCurChaosKill / ChaosGateData::killsPerWave;
    }

private:
    // Returns the index of a monster's kind in `ChaosGateData::fallen`. LuLu, who is not in the table of kinds, has the
    // last one.
    static int KindOf(const EnemyInfo& monster) {
        return int(std::ranges::find(monsterKinds, monster.kind, &MonsterKind::name) - monsterKinds.begin());
    }

    // Asks the server whether the run may begin. If not, its points would not count, so the player goes home.
    Task StartCheck() {
        run.isRunAccepted = false;
        co_await CoroutineHandler::Instance()->RunCoroutine(ServerFunction::ChaosGate().StartCheck());
        if (run.isRunAccepted) co_return;
        auto screens = UIScreenManager::Instance();
        if (auto why = screens->Open<DynamicErrorScreen>("DynamicErrorPanel"))
            why->onOkayButtonClick.push_back(LeaveStage::ReturnToVillage);
        else
            LeaveStage::ReturnToVillage();
    }

    Task Cor_UpdateChaosGate() {
        constexpr int maxMonsters = 30;
        bool hasSaidWhereTheyCome = false;
        co_await StartCheck();
        while (run.isRunAccepted && run.m_eGateState == ChaosGateData::PLAY) {
            co_await Seconds(1);
            auto spawn = EnemySpawn::enemySpawn();
            if (!driver.entranceComplete || !spawn || driver.AllEnemyPool.Count() >= maxMonsters) continue;
            if (!hasSaidWhereTheyCome) {  // the monsters take a while to reach the player
                hasSaidWhereTheyCome = true;
                TopNotificationManager::ShowText(
                    Localization::Localize("They're coming out of the portal, far to the right!"));
            }
            constexpr int anyWave = 0;  // the gate's spawner chooses the next monster by itself
            driver.StartTask(spawn->CheckMaxSpawnCount(anyWave));
        }
    }

    ChaosGateData& run = ChaosGateData::Instance();
};

// Puts the castle and the monsters' portal onto the field.
static void Build(Node& row) {
    auto put = [&](Ref<Node> pattern, float x) {
        if (!pattern) return;
        Ref<Node> built = pattern->Copy(&row);
        built->SetLocalPosition({x, 0, 0});
        built->SetActive(true);
    };
    put(Templates::Find("ChaosGate Castle"), 4);
    put(Templates::Find("ChaosGate Map"), 64.2f);
    put(Templates::Find("ChaosGate_Portal"), 95);
}

static std::string LeaveQuestion() {
    return Localization::Localize(
        chaosAutoPlayOn ? "Leave this fight? You'll lose its points and gold, and the auto repeat you paid for."
                        : "Leave this fight? You'll lose its points and gold.");
}

static const bool modeRegistered = Mode::Add({.type = ForestType::CHAOSGATE,
                                              .core = Mode::New<ForestGenerator_ChaosGate>,
                                              .spawnerClass = "EnemySpawn_ChaosGate",
                                              .camera = PlayerController_Camera::New<BoundedCamera, 4.95f, 93.f>,
                                              .allowsSpeedChoice = false,
                                              .land = [] { return std::string("1_"); },
                                              .build = Build,
                                              .field = {5, 90},
                                              .monsters = {5, 95},
                                              .place = [](int) { return 92 + Random(-5.f, 5.f); },
                                              .leaveQuestionText = LeaveQuestion});
