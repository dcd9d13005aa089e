// A player's character on the arena's field as all games in the room know it. Where it stands its `NetworkTransform`
// tells, what it plays a call at each change.
#pragma once
#include "game/multiplayer/players/PhotonNetworkMovement_Forest.h"

class PhotonNetworkMovement_Arena : public PhotonNetworkMovement_Forest {
public:
    Ref<Image> hpBarImage;  // over the others' heads
    Ref<Text> nameText;

    void State(Exchange& with) override;

    // --- From its owner
    void HpFillAmount(int id, float hpFillAmount);
    void PlayerSetEquipment(std::string Params, int gender, int Id) override;
    void Player_RDamage(double returnDamage, int Id);  // who has struck its character gets some of it back
    void AI_RDamage(double returnDamage, int Id) { Player_RDamage(returnDamage, Id); }
    void Pet_RDamage(double returnDamage, int Id) { Player_RDamage(returnDamage, Id); }
    void WaitForPlayerDone();  // the room's master: all are there

    void OnFirstFrame() override;
    void OnFrame() override;
    void OnFixedStep() override {}

    static inline void (*onAllPlayersReady)() = nullptr;

protected:
    void Announce(const std::string& dress) override;
    void Health(double hp) override;

private:
    void SendMotion();
    std::string told, upperCostume, lowerCostume, equipment;
    int gender = 0;
    float lastPlaybackTime = 0;  // how far its motion was at the last look
};
