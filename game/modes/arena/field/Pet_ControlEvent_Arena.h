// A companion on the arena's field, of the player, of another one or of a fighter whom the game moves: it walks up and
// down too, and looks for whoever its class is good against.
#pragma once
#include "game/battle/companions/Pet_ControlEvent.h"

class Pet_ControlEvent_Arena : public Pet_ControlEvent {
public:
    Pet_ControlEvent_Arena() { givesForGood = true; }
    void OnFixed() override;

    // What its skill would take from whom it strikes, for the whole fight. Nothing calls this: here skills only hurt.
    using Pet_ControlEvent::CheckDebuff;
    void CheckDebuff(Pet_ControlEvent& struck);
    void CheckDebuff(PhotonControl& struck);

protected:
    void JoinTeam() override;
    const Stander* Target() const override;
    const Stander* FindEnemy() override;
    void ChaseEnemy(const Stander& target) override;
    bool Wonders() const override { return false; }  // its player always fights here, also where nobody is in reach
    void ReturnLoosely() override;
    void Wander() override;
    void Begin(PetBehaviourEvent what, const std::string& motion) override;
    void Settle() override;
    bool Flinch(Ref<EnemyControlEvent>) override { return BreakOff(); }

private:
    Task Leap(Ref<Node> target);
    bool Sees(const Stander& foe) const;
    void GuildChaseEnemy(const Stander& target);
    Vec3 stroll;
};
