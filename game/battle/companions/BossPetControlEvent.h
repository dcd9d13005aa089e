// A companion at the single boss, where nobody walks about: it keeps near its player, and whatever strikes it takes one
// point of its health.
#pragma once
#include "game/battle/companions/Pet_ControlEvent.h"

class BossPetControlEvent : public Pet_ControlEvent {
public:
    BossPetControlEvent() { moveMotion = "Walking"; }

    void PetTakeDamage(Ref<EnemyControlEvent> enemy, double totalEnemyDamage, const std::string& enemyName = "",
                       const std::string& enemyAnimation = "") override;
    // Takes one that it reaches from where it stands. Nothing calls this: it walks to the nearest.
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
