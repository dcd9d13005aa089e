// A boss that many players fight: its health, and how much damage each of them has done. The room's master counts both
// and tells the other games. He also keeps them in the room's properties, so that they are not lost when everybody
// leaves.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

class EnemyInfo;
class Exchange;

class SharedBoss : public Component, public RoomEventReceiver {  // on the boss's body, after `EnemyInfo`
public:
    // --- In the game of the room's master
    // `player`: number in the room, 0: own; `damage`: at most the health left
    void AddPlayerDamage(int player, double damage);
    void OnMasterChanged(const RoomPlayer& master) override;

    void State(Exchange& with);    // sends or reads the damage chart, `DamageGraphData`
    void LoadFromRoom();           // takes over health and chart from the room's properties
    static void Leave();           // saves once more; called on every way out of the fight
    static Ref<EnemyInfo> Boss();  // the boss of this fight, if there is one
    static bool
    IsDeadInRoomProperties();  // the room's properties say that the boss is dead, maybe since before this game came
    // tells the room of the boss's death if it does not know: the connection may have been lost at that moment
    static void ReportBossDeath();

    void OnCreated() override;
    void OnFrame() override;

private:
    void Save();
    Ref<EnemyInfo> info;
    double nextSaveTime = 0;  // in seconds of `Time::RealSecondsSinceStart`
    bool hasUnsavedDamage = false;
};
