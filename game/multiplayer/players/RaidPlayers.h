// Characters in the raid and the tower. They fight on open ground, so what travels is shorter than in a stage.
#pragma once
#include "game/multiplayer/players/PhotonNetworkMovement_Forest.h"

// In the raid players read over each other's heads who that is, and may fight each other.
class PhotonNetworkMovement_BossRaid : public PhotonNetworkMovement_Forest {
public:
    Ref<Text> serverAndGuildText, rankAndNameText;
    Ref<Image> hpBarImage;

    void State(Exchange& with) override;
    void SetStatus();  // what its owner's game has told the room about it
    void PlayerTakeDamage(double totalDamage, bool isHitFront, std::string enemy, bool fallDown, bool isCrit);
    void OnFirstFrame() override;

protected:
    void Announce(const std::string& dress) override;

private:
    double maxhp = 0;
};

class PhotonNetworkMovement_BattleTower : public PhotonNetworkMovement_Forest {
public:
    void State(Exchange& with) override;
};
