// A boss whom many fight: one health, and who has taken how much of it. The game that leads keeps both; all others are
// told. Both also stand in the room, from where they come back when nobody who knew them is left.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

class EnemyInfo;
class Exchange;

class SharedBoss : public Component, public RoomEvents {  // after `EnemyInfo`
public:
    // --- Where it is led
    void AddPlayerDamage(int player,
                         double damage);  // by number in the room (0: own), at most the health that was left
    void OnMasterChanged(const RoomPlayer& master) override;

    void State(Exchange& with);    // the chart, `DamageGraphData`
    void LoadFromRoom();           // what the room knows
    static void Leave();           // on every way out: its last word
    static Ref<EnemyInfo> Boss();  // of this fight
    static bool HasDiedInRoom();   // in this room, before this game came
    static void ReportDeath();  // which was seen here, to a room that has not heard of it: the line went down with it

    void OnCreated() override;
    void OnFrame() override;

private:
    void Save();
    Ref<EnemyInfo> info;
    double nextSaveTime = 0;  // on the real clock
    bool hasUnsavedDamage = false;
};
