// A companion on the arena's field, of the player, of another one or of a fighter whom the game moves: it walks up and
// down too, and looks for whoever its class is good against.
#pragma once
#include "game/battle/companions/Pet_ControlEvent.h"

class Pet_ControlEvent_Arena : public Pet_ControlEvent {
public:
    Pet_ControlEvent_Arena() { givesPermanentBuffs = true; }
    void OnFixedStep() override;

    // What its skill would take from whom it strikes, for the whole fight. Nothing calls this: here skills only hurt.
    using Pet_ControlEvent::CheckDebuff;
    void CheckDebuff(Pet_ControlEvent& struck);
    void CheckDebuff(PhotonControl& struck);

protected:
    void ApplyTeamPosition() override;
    const Combatant* Target() const override;
    const Combatant* FindEnemy() override;
    void ChaseEnemy(const Combatant& target) override;
    bool ShowsQuestionMark() const override {
        return false;
    }  // its player always fights here, also where nobody is in reach
    void ReturnNearPlayer() override;
    void Wander() override;
    void Begin(PetBehaviourEvent what, const std::string& motion) override;
    void FinishAction() override;
    bool Flinch(Ref<EnemyControlEvent>) override { return InterruptAction(); }

private:
    Task Leap(Ref<Node> target);
    bool Sees(const Combatant& foe) const;
    void GuildChaseEnemy(const Combatant& target);
    Vec3 strollTarget;
};
