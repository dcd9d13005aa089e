// Shows a fighter that the game controls in the same way to all players in the room. The game of the room's master
// sends its motion and state, and calls these functions for what happens to it.
#pragma once
#include "game/multiplayer/Base_PhotonMovement.h"

class AIControlEvent_Arena;

class AI_PhotonController : public Base_PhotonMovement {
public:
    void WriteStream(Values& values) override;
    void CustomTick(const StreamData& item) override;

    // --- Called by the room's master
    void AiInstantiateSkillEffect(std::string skillName, int Id);
    void AiInstantiateHitEffect(std::string skillName, int Id);
    void AiInstantiateDamageText(int Id, std::string DamageTypeName, double takeDamage);
    void UpdateHpBar(int Id, float fillamount);
    void Player_RDamage(double returnDamage, int Id);  // some of the damage goes back to the fighter that struck it
    void AI_RDamage(double returnDamage, int Id) { Player_RDamage(returnDamage, Id); }
    void Pet_RDamage(double returnDamage, int Id) { Player_RDamage(returnDamage, Id); }

    void OnCreated() override;

private:
    std::string NextMotionToSend();
    std::string sentMotion;
    float lastPlaybackTime = 0;          // how far its motion had played when it was last sent
    bool mustRestartNextMotion = false;  // true: the next motion starts anew, even if it is already playing
    Ref<AIControlEvent_Arena> fighter;
    Ref<NetworkView> view;
};
