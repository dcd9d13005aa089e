// Where a stage's monsters come from. The scene holds one; which monsters it makes, and how, is its `spawner`'s.
#pragma once
#include "engine/core/Value.h"
#include "game/core/Game.h"

class EnemySpawn_Base;
struct MonsterKind;

class EnemySpawn : public Component {
public:
    static inline Ref<EnemySpawn> m_enemySpawn;
    static Ref<EnemySpawn> enemySpawn() { return m_enemySpawn; }

    Ref<EnemySpawn_Base> m_pEnemySpawn;
    Ref<Node> miniMapCamera;

    Task CheckMaxSpawnCount(int wavePos);  // a wave

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnDestroyed() override;
};

class EnemySpawn_Base : public Component {
public:
    virtual void SpawnMonster(int nWaveCnt) = 0;
    virtual Ref<Node> InstantiateMonster(const MonsterKind& kind, int posToPlayer);

    // Of the territories' room: the likeness of who holds one looks like them.
    static inline void (*dressAsTerritoryHolder)(Ref<Node> body) = nullptr;
    virtual std::string Pattern(const std::string& monsterName) const { return monsterName; }  // its template's name

    // It lives, in each game alike, whether it is new or comes back: name, health, a dot on the map, its place on the
    // field, and on no list of the dead.
    static void Enter(Ref<Node> monster);
    static void InstantiateEntranceAnimation(Ref<Node> monster);
    static void AddMinimapEnemy(Ref<Node> monster);

protected:
    void SpawnWave(int wave);  // all of a wave's monsters
    Ref<Node> Make(const std::string& object, std::vector<Value> data, int posToPlayer);
    virtual void Place(Ref<Node> monster, int posToPlayer);
};
