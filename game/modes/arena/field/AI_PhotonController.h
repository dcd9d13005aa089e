// A fighter that the game moves on the arena's field, as all games in the room know it: who leads tells what it plays
// and whether it stands, and by calls what happens to it.
#pragma once
#include "game/multiplayer/Base_PhotonMovement.h"

class AIControlEvent_Arena;

class AI_PhotonController : public Base_PhotonMovement {
public:
    void WriteStream(Values& values) override;
    void CustomTick(const StreamData& item) override;

    // --- From who leads
    void AiInstantiateSkillEffect(std::string skillName, int Id);
    void AiInstantiateHitEffect(std::string skillName, int Id);
    void AiInstantiateDamageText(int Id, std::string DamageTypeName, double takeDamage);
    void UpdateHpBar(int Id, float fillamount);
    void Player_RDamage(double returnDamage, int Id);  // to who has struck it
    void AI_RDamage(double returnDamage, int Id) { Player_RDamage(returnDamage, Id); }
    void Pet_RDamage(double returnDamage, int Id) { Player_RDamage(returnDamage, Id); }

    void OnCreated() override;

private:
    std::string Motion();
    std::string told;
    float lastPlaybackTime = 0;      // how far its motion was
    bool restartNextMotion = false;  // the next one begins anew, whatever plays
    Ref<AIControlEvent_Arena> fighter;
    Ref<NetworkView> view;
};
