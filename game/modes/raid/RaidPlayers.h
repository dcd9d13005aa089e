// Characters in the raid and the tower.
#pragma once
#include "game/multiplayer/players/PhotonNetworkMovement_Forest.h"

// A player's side in raids where players fight each other: he can hit everybody on another side. If guilds stand
// together, a guild is one side.
int PvpSide(int actor, int guildId);  // 0 in all other raids

// In raid and tower a character sends less about itself than in a stage.
class RaidPlayer : public PhotonNetworkMovement_Forest {
public:
    void State(Exchange& sync) override;
};

// In the raid a plate over each other player shows his name, rank, guild and server. Players may fight each other.
class PhotonNetworkMovement_BossRaid : public RaidPlayer {
public:
    Ref<Text> serverAndGuildText, rankAndNameText;
    Ref<Image> hpBarImage;

    void SetStatus();  // fills the plate with what its player has written into his properties in the room
    void PlayerTakeDamage(double totalDamage, bool isHitFront, std::string enemy, bool fallDown, bool isCrit);
    void PlayerLocalScale(Vec3 localScale, int Id) override;
    void OnFirstFrame() override;

protected:
    void Announce(const std::string& dress) override;
    void Health(double hp) override;

private:
    double maxhp = 0;
};

class PhotonNetworkMovement_BattleTower : public RaidPlayer {
public:
    void State(Exchange& sync) override;
};
