// Shows a player's character on the arena's field in the same way to all players in the room. `NetworkTransform` sends
// where it stands; each new motion is sent by a call.
#pragma once
#include "game/multiplayer/players/PhotonNetworkMovement_Forest.h"

class PhotonNetworkMovement_Arena : public PhotonNetworkMovement_Forest {
public:
    Ref<Image> hpBarImage;  // only over other players' heads
    Ref<Text> nameText;

    void State(Exchange& sync) override;

    // --- Called by its player's game
    void HpFillAmount(int id, float hpFillAmount);
    void PlayerSetEquipment(std::string Params, int gender, int Id) override;
    void Player_RDamage(double returnDamage, int Id);  // some of the damage goes back to the fighter that struck it
    void AI_RDamage(double returnDamage, int Id) { Player_RDamage(returnDamage, Id); }
    void Pet_RDamage(double returnDamage, int Id) { Player_RDamage(returnDamage, Id); }
    void WaitForPlayerDone();  // called by the room's master once all players are ready

    void OnFirstFrame() override;
    void OnFrame() override;
    void OnFixedStep() override {}
    void OnDestroyed() override;

    static inline void (*onAllPlayersReady)() = nullptr;

protected:
    void Announce(const std::string& dress) override;
    void Health(double hp) override;

private:
    void SendMotion();
    void SendHealthBar();
    void TakeCostume(const std::string& upper, const std::string& lower);
    std::string sentMotion, upperCostume, lowerCostume, equipment;
    int gender = 0;
    float lastPlaybackTime = 0;  // how far its motion had played in the last frame
    float sentHealthBar = -1;    // from 0 to 1; -1: nothing sent yet
};
