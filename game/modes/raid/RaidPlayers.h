// Characters in the raid and the tower.
#pragma once
#include "game/multiplayer/players/PhotonNetworkMovement_Forest.h"

// Whom a player may strike where players fight each other: everybody but his guild, where guilds stand together.
int PvpSide(int actor, int guildId);  // 0 where they do not

class RaidPlayer : public PhotonNetworkMovement_Forest {  // on open ground: what travels is shorter than in a stage
public:
    void State(Exchange& with) override;
};

// In the raid players read over each other's heads who that is, and may fight each other.
class PhotonNetworkMovement_BossRaid : public RaidPlayer {
public:
    Ref<Text> serverAndGuildText, rankAndNameText;
    Ref<Image> hpBarImage;

    void SetStatus();  // what its owner's game has told the room about it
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
    void State(Exchange& with) override;
};
