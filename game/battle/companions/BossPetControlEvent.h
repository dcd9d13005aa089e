// A companion in the fight against the single boss: it stays near its player, and each hit costs it one point of
// health.
#pragma once
#include "game/battle/companions/Pet_ControlEvent.h"

class BossPetControlEvent : public Pet_ControlEvent {
public:
    BossPetControlEvent() { moveMotion = "Walking"; }

    void PetTakeDamage(Ref<EnemyControlEvent> enemy, double totalEnemyDamage, const std::string& enemyName = "",
                       const std::string& enemyAnimation = "") override;
    // Returns an enemy that the companion reaches from where it stands, and makes it the target; null if there is none.
    // Nothing calls this: the companion walks to the nearest enemy instead.
    Ref<Node> CharacterThatCanTarget();
    double SkillBlow() const override;

protected:
    const Combatant* Target() const override;
    const Combatant* FindEnemy() override;
    int ChooseAttackNumber() const override;
    bool IsSkillCoolingDown() const override {
        return kind == PetKind::SupportBuff && Pet_ControlEvent::IsSkillCoolingDown();
    }
    bool Flinch(Ref<EnemyControlEvent>) override { return InterruptAction(); }
    void ReturnNearPlayer() override;
    void Wander() override;
    void Begin(PetBehaviourEvent behaviour, const std::string& motion) override;

private:
    bool IsNearPlayer(const Combatant& foe) const;
    Vec3 wanderTarget;
};
