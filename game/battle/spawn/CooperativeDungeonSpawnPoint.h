// An area of the temple: its monsters, whom they may chase, and the wall that closes the way on until all are dead.
#pragma once
#include "engine/world/Shape.h"
#include "game/battle/rules/BattleField.h"

class EnemyControlEvent;

class CooperativeDungeonSpawnPoint : public Component {
public:
    struct AreaMonster {
        int viewID;
        Ref<Node> monster;  // its root node
        Vec3 home;          // where it comes back to life
    };
    List<AreaMonster> monsters;
    bool alreadyDeath = false;  // its monsters have come back once, so their deaths no longer count
    List<Ref<Node>> closePlayerList;
    float regenRemainTime = 0;
    int areaIndex = 0;
    Ref<Node> limitedArea;

    // the area with this index; the last area if the index is too high
    static Ref<CooperativeDungeonSpawnPoint> At(int index);
    static constexpr int places = 25;
    static Vec3 Place(int number);  // place of a monster by its number: rows of five, from back to front
    void AddMonster(int viewID, EnemyControlEvent& monster, Vec3 home);
    void Stand(Node& monster, Vec3 place);  // puts a monster at this place; lower places are nearer to the viewer
    Ref<EnemyControlEvent> GetMonster(int viewID) const;
    bool IsAllDying() const;  // true if all are dead and no longer shown
    void RegenAll();          // brings all back to life, except bosses
    void ActiveLimitedArea(bool on);
    void RemovePlayerObj(Ref<Node> player) { closePlayerList.Remove(player); }
    void monstersClear() { monsters.clear(); }

    static void Respawn(Node& monster, Vec3 home);  // also called for copies in other players' games

    void OnTriggerEnter(Shape& other) override;
    void OnTriggerExit(Shape& other) override;
};
