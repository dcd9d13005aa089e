#include "game/battle/spawn/EnemySpawn.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "game/battle/effects/HitEffectsTimer.h"
#include "game/battle/hits/EnemyDamage.h"
#include "game/battle/hud/MiniMap.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/rules/Ready.h"
#include "game/battle/spawn/CooperativeDungeonSpawnPoint.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/spawn/FollowLayer.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Monsters.h"

using namespace GameInformation;

FIELDS(EnemySpawn, Component, miniMapCamera)
FIELDS(EnemySpawn_Base, Component)

// Comes in place of a monster that this game does not know: a stage can only be won if all its monsters come.
constexpr const char* standIn = "Willow";

static const bool ready = Ready::Add([](Ready& ready) {
    for (auto& kind : monsterKinds) {
        const std::string known = EnemySpawn_Base::FindPattern(kind.name);
        ready.Object(known.empty() ? standIn : known);
    }
    ready.Object("EntranceAnimation", 3);
});

void EnemySpawn::OnCreated() {
    m_enemySpawn = this;
    EnemyDamage::timer = 0;  // a fight that was left during a long skill has not reset it
}
void EnemySpawn::OnDestroyed() {
    if (m_enemySpawn == this) m_enemySpawn = {};
}

void EnemySpawn::OnFirstFrame() {
    if (miniMapCamera) miniMapCamera->SetActive(true);
    std::string_view spawner = Mode::Now().spawnerClass;
    if (!spawner.empty()) m_pEnemySpawn = node->Add(spawner).As<EnemySpawn_Base>();
}

Task EnemySpawn::CheckMaxSpawnCount(int wavePos) {
    if (m_pEnemySpawn) m_pEnemySpawn->SpawnMonster(wavePos);
    co_await NextFrame();
}

// --- Shared by all modes

static std::string Lowercase(std::string name) {
    for (char& c : name) c = char(std::tolower(static_cast<unsigned char>(c)));
    return name;
}
std::string EnemySpawn_Base::FindPattern(const std::string& monsterName) {
    if (Templates::Find(monsterName)) return monsterName;
    std::string name = monsterName.substr(0, monsterName.find_last_not_of("0123456789") + 1);
    if (name.ends_with('_')) name.pop_back();
    if (name.find("Fighter") != name.npos) std::erase(name, '_');  // the templates of fighters are named without "_"
    for (auto& known : Templates::Names("object"))
        if (Lowercase(known) == Lowercase(name)) return known;
    return {};
}

// Makes all monsters of a wave, kind after kind, each at its distance from the player.
void EnemySpawn_Base::SpawnWave(int wave) {
    if (wave < 0 || wave >= monsterCountsByWave.Count()) return;
    auto stage = GeneratorParent::forestGenerator;
    for (int kind = 0; kind < monsterKinds.Count(); kind++)
        for (int i = 0; i < monsterCountsByWave[wave][kind]; i++) {
            if (stage) stage->totalMonsterSpawn++;
            InstantiateMonster(monsterKinds[kind], monsterKinds[kind].places[wave][i]);
        }
}

Ref<Node> EnemySpawn_Base::InstantiateMonster(const MonsterKind& kind, int posToPlayer) {
    return Make(kind.name, kind.Data(), posToPlayer);
}

Ref<Node> EnemySpawn_Base::Make(const std::string& monsterName, std::vector<Value> data, int posToPlayer) {
    constexpr bool ownedByRoom = true;
    const bool isKnown = !FindPattern(monsterName).empty();
    Ref<Node> monster =
        Here::Make(isKnown ? monsterName : standIn, std::move(data), ownedByRoom, FirstPosition(posToPlayer));
    if (!monster) return {};
    monster->Child(0)->Get<EnemyInfo>()->kind = monsterName;
    Enter(monster);
    Place(monster, posToPlayer);
    InstantiateEntranceAnimation(monster);
    TellName(monster);
    if (auto player = PlayerControllerParent::GetController())
        Here::SendCall(*player, "EnemyInstantiateEntranceAnimation", {monster->Get<NetworkView>()->id});
    return monster;
}

void EnemySpawn_Base::TellName(Ref<Node> monster) {
    if (Here::IsSolo()) return;
    auto view = monster->Get<NetworkView>();
    Here::SendCall(*view, "MonsterName", {monster->name + "(Clone)", view->id}, RoomTarget::OthersBuffered);
}

void EnemySpawn_Base::Place(Ref<Node> monster, int posToPlayer) {
    FollowLayerManager::PlaceMonster(monster, lastTile, "", posToPlayer);
}

// Sets the root's name, for example "GdNightmare cheater", and the name that its sounds use, "Nightmarecheater".
static void Name(Node& root, EnemyControlEvent& monster) {
    std::string plain = root.name.substr(0, root.name.find("(Clone)"));
    if (!plain.starts_with(monster.InitialName)) root.name = monster.InitialName + plain;
    if (!monster.OriginalName.empty()) return;
    std::erase_if(plain, [](unsigned char c) { return std::isdigit(c) || std::isspace(c) || c == '-'; });
    monster.OriginalName = plain;
}

void EnemySpawn_Base::Enter(Ref<Node> root) {
    auto monster = root->Child(0)->Get<EnemyControlEvent>();
    Name(*root, *monster);
    monster->setDefaultAfterDying();
    EnemyInfo& info = *monster->m_pEnemyInfo;
    info.EnemyHitPoints();
    if (info.spawnData) {
        info.spawnData->AddMonster(monster->ViewId(), *monster, info.spawnPos);
        info.spawnData->Stand(*root, info.spawnPos);
    }
    if (auto stage = GeneratorParent::forestGenerator) {
        if (!stage->AllEnemyPool.Contains(root)) stage->AllEnemyPool.Add(root);
        stage->DieMonsterViewId.Remove(monster->ViewId());
    }
    AddMinimapEnemy(root);
}

void EnemySpawn_Base::InstantiateEntranceAnimation(Ref<Node> monster) {
    Vec3 at = monster->Position();
    auto light = HitEffectsTimer::Show("EntranceAnimation", "monster spawn", {at.x, -3, at.z - 1});
    light->node->SetLocalScale({1.5f, 1.5f, 1.5f});
    light->node->SetParent(monster);
}

void EnemySpawn_Base::AddMinimapEnemy(Ref<Node> monster) {
    if (auto map = MiniMap::Get()) map->AddMonster(monster);
}
