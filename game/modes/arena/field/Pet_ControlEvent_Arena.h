// A companion on the arena's field: it also walks up and down, and chooses the opponents that suit its class.
#pragma once
#include "game/battle/companions/Pet_ControlEvent.h"

class Pet_ControlEvent_Arena : public Pet_ControlEvent {
public:
    Pet_ControlEvent_Arena() { givesPermanentBuffs = true; }
    void OnFixedStep() override;

    // Lowers the values of the fighter that it has struck, by what its skill says. Nothing calls this: in the arena
    // skills only hurt.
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
    }  // the mark means "no target in a fight"; here the fight goes on even if no opponent is near
    void ReturnNearPlayer() override;
    void Wander() override;
    void Begin(PetBehaviourEvent what, const std::string& motion) override;
    void FinishAction() override;
    bool Flinch(Ref<EnemyControlEvent>) override { return InterruptAction(); }

private:
    Task Leap(Ref<Node> target);
    bool CanSee(const Combatant& foe) const;
    bool CanStrike(Vec3 target) const;
    float LeftLimit() const;
    float SideToStrikeFrom(Vec3 target) const;
    void GuildChaseEnemy(const Combatant& target);
    Vec3 strollTarget;
};
