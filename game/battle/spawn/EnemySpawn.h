// Makes a stage's monsters. Each battle scene has one; its `EnemySpawn_Base`, which the mode names, decides which
// monsters come and how.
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

    Task CheckMaxSpawnCount(int wavePos);  // makes a wave's monsters

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnDestroyed() override;
};

class EnemySpawn_Base : public Component {
public:
    virtual void SpawnMonster(int nWaveCnt) = 0;
    virtual Ref<Node> InstantiateMonster(const MonsterKind& kind, int posToPlayer);

    // Set by modes/occupation: dresses a monster like the player who holds the territory.
    static inline void (*dressAsTerritoryHolder)(Ref<Node> body) = nullptr;
    // Returns the name of a monster's template, or "" if it has none. Servers and other games may add the number of a
    // map or floor to the monster's name, or write it with other capitals: "Titan_45".
    static std::string FindPattern(const std::string& monsterName);

    // Puts a monster on the field, new or back from the dead, in every game: sets its name and health, shows it on the
    // map, and takes it off the list of dead monsters.
    static void Enter(Ref<Node> monster);
    static void InstantiateEntranceAnimation(Ref<Node> monster);
    // Tells the other players' games the name of a new monster. This game names its copies itself, other games don't.
    static void TellName(Ref<Node> monster);
    static void AddMinimapEnemy(Ref<Node> monster);

protected:
    static constexpr int lastTile = 4;  // monsters come on this one
    void SpawnWave(int wave);           // makes all of a wave's monsters
    Ref<Node> Make(const std::string& monsterName, std::vector<Value> data, int posToPlayer);
    virtual void Place(Ref<Node> monster, int posToPlayer);
    // Where the other players' games first show the monster, until they receive its state.
    virtual Vec3 FirstPosition(int) const { return {}; }
};
