// A companion that chooses a tactic: it attacks with pauses, waits at its place for monsters, or only supports the
// player. No companion of the game uses it yet.
#pragma once
#include "game/battle/older/Pet_ControlEvent_AI.h"

class Pet_ControlEventHandler : public Pet_ControlEvent_AI {
public:
    enum class ETatics { IDLE, ATTACK, INDUCE, BUFF };
    ETatics m_eTatics = ETatics::IDLE;

    void OnFixedStep() override;

protected:
    const Combatant* FindEnemy() override;  // also sets the tactic
    float FollowSpeed() const override;
    float PositionToDistance() const override;

private:
    float GetAttackInterval() const;
    bool IsAttack();  // returns whether its pause between attacks is over; also sets the tactic
    void Run(ETatics tactic);

    // the attack that the next companion of this class uses: 1 or 2, or 3 for its skill
    static inline int g_nAttackNumber = 1;
    bool hasBeenPlacedAtStart = false, m_bMoveTogether = false;
    float m_fAttackIntervalCount = 0;
};
