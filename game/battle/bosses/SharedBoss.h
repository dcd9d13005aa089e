// A boss that many players fight: its health, and how much damage each of them has done. The game of the room's master
// counts both, and sends them to the other players' games. It also keeps them in the room's properties, so that they
// are not lost when everybody leaves.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

class EnemyInfo;
class Exchange;

class SharedBoss : public Component, public RoomEventReceiver {  // on the boss's body; must be added after `EnemyInfo`
public:
    // --- In the game of the room's master
    // Adds damage to a player's row of the damage chart. `player`: his number in the room; 0: this player himself.
    // `damage`: at most the health that the boss had left.
    void AddPlayerDamage(int player, double damage);
    // Adds the damage of a player who struck before his game knew of the boss's death, as his line was slow or
    // interrupted. Such hits never bring him level with the player who has dealt the most.
    void AddLateDamage(int player, double damage);
    void OnMasterChanged(const RoomPlayer& master) override;

    void State(Exchange& with);    // sends or reads the damage chart, `DamageGraphData`
    void LoadFromRoom();           // takes over health and chart from the room's properties
    static void Leave();           // saves health and chart once more; called on every way out of the fight
    static Ref<EnemyInfo> Boss();  // the boss of this fight; null if there is none
    static bool
    IsDeadInRoomProperties();  // true if the room says that the boss is dead, even if it died before this player joined
    // Writes the boss's death into the room's properties if it is missing there: the connection may have been lost when
    // the boss died.
    static void ReportBossDeath();

    void OnCreated() override;
    void OnFrame() override;

private:
    void Save();
    Ref<EnemyInfo> info;
    double nextSaveTime = 0;  // in seconds of `Time::RealSecondsSinceStart`
    bool hasUnsavedDamage = false;
};
