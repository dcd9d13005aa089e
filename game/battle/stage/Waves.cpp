// Waves, the deaths of monsters, and how a stage notices that it is won.
#include "engine/net/rooms/RoomClient.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/rules/StageTime.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"

using namespace GameInformation;

// --- Waves

void ForestGenerator::MonsterSpawnWave() { m_pCore->SpawnWave(); }

void ForestGenerator_Base::SpawnWave() { driver.StartWave(); }

bool ForestGenerator::HasNoMonstersOnField() {
    // Forgets monsters that the former room's master has removed, or that the room has refused.
    std::erase_if(AllEnemyPool, [](auto& root) { return !root; });
    return AllEnemyPool.empty();
}

void ForestGenerator::StartWave() {
    if (!Here::IsRoomMaster() || !HasNoMonstersOnField()) return;
    if (auto spawn = EnemySpawn::enemySpawn()) StartTask(spawn->CheckMaxSpawnCount(m_wavePositionCount));
    m_wavePositionCount++;
    if (auto ownCharacter = PlayerController::playerController())
        Here::SendCall(*ownCharacter, "UpdatewavePositionCount", {}, RoomTarget::OthersBuffered);
}

Task ForestGenerator::MonsterSpawnIndicator() {
    const bool isNextWaveComing = isDoCoroutine;
    if (!HasNoMonstersOnField() || isNextWaveComing) co_return;
    isDoCoroutine = true;
    co_await NextFrame();
    isDoCoroutine = false;
    // In the temple, which has monster areas, MonsterSpawnWave fills all areas at once.
    if (Mode::Now().hasMonsterAreas)
        MonsterSpawnWave();
    else
        StartWave();
}

// --- Deaths

void ForestGenerator::MonsterDying(float timeAnim, Ref<Node> monster) {
    StartTask(m_pCore->MonsterDying(timeAnim, monster));
}

// The room's master removes the monster from all games; the others hide their copy until then.
static void RemoveDeadMonster(Ref<Node> root) {
    if (!root || !root->Child(0)->Get<EnemyInfo>()->Dead()) return;  // the room's master has sent that it is alive
    if (Here::IsRoomMaster())
        Here::Remove(root);
    else
        root->SetActive(false);
}

// The kill counts, and the next wave comes, before the monster's dying motion is over. Only the room's master counts.
Task ForestGenerator_Base::MonsterDying(float timeAnim, Ref<Node> monster) {
    constexpr float beforeItCounts = .2f;
    Ref<Node> root = monster->Parent();
    driver.AllEnemyPool.Remove(root);
    if (auto view = root->Get<NetworkView>()) driver.DieMonsterViewId.Add(view->id);
    driver.falling++;
    co_await Seconds(timeAnim * beforeItCounts);
    driver.falling--;
    if (Here::IsRoomMaster()) {
        monsterNeedTokill = std::max(monsterNeedTokill - 1, 0);
        driver.totalMonsterSpawn--;
        const bool isWon = monsterNeedTokill < 1;
        if (!isWon) driver.StartTask(driver.MonsterSpawnIndicator());
        if (isWon && !partyMembers.empty()) PartyTotalPlayerAfterFinishStage = partyMembers.Count();
    }
    co_await Seconds(timeAnim * (1 - beforeItCounts));
    RemoveDeadMonster(root);
}

Task ForestGenerator_Dungeon::MonsterDying(float timeAnim, Ref<Node> monster) {
    constexpr float beforeTheNext = .2f;
    Ref<Node> root = monster->Parent();
    int points = monster->Get<EnemyInfo>()->EventPoints;
    monsterNeedTokill--;
    driver.AllEnemyPool.Remove(root);
    if (auto view = root->Get<NetworkView>()) driver.DieMonsterViewId.Add(view->id);
    co_await Seconds(timeAnim * beforeTheNext);
    if (Here::IsRoomMaster() && monsterNeedTokill > 0) driver.StartTask(driver.MonsterSpawnIndicator());
    co_await Seconds(timeAnim * (1 - beforeTheNext));
    driver.AddEventPoint(points);
    RemoveDeadMonster(root);
}

// --- Slow motion for the last monster

void ForestGenerator_Base::StartLastKillSlowMotion(float factor) {
    if (driver.isLastMonster) return;
    driver.isLastMonster = true;
    StageTime::Slow(StageTime::LastKill, factor);
    driver.StartTask(driver.Cor_LastMonster());
}

Task ForestGenerator::Cor_LastMonster() {
    co_await RealSeconds(1.3);
    EndSlowMotion();
}
void ForestGenerator::EndSlowMotion() {
    isLastMonster = false;
    StageTime::Slow(StageTime::LastKill, 1);
}
void ForestGenerator::StopFightTasks() {
    StopAllTasks();
    if (isLastMonster) EndSlowMotion();
}

// --- Victory

bool ForestGenerator::IsFightDecided() const { return IsFightOver() || (falling > 0 && monsterNeedTokill <= falling); }

void ForestGenerator::IsClearForest() {
    if (IsFightOver() || monsterNeedTokill > 0) return;
    StopMonsters();
    End(true);
}

void ForestGenerator::StopMonsters() {
    for (auto& root : AllEnemyPool) {  // monsters that did not have to be killed
        auto monster = root ? root->Child(0)->Get<EnemyControlEvent>() : Ref<EnemyControlEvent>();
        if (!monster || monster->m_pEnemyInfo->Dead()) continue;
        monster->m_pEnemyInfo->tempEnemyHp = 0;
        monster->enemyBehaviourEvent = EnemyControlEvent::EnemyBehaviourEvent::Idle;
        monster->Repeat("Idle");
    }
    Summon.clear();
}
