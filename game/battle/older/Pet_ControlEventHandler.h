// A companion by tactics: it pauses between its blows, waits at its place until monsters come, or does nothing but
// help. No companion of the game is made like this yet.
#pragma once
#include "game/battle/older/Pet_ControlEvent_AI.h"

class Pet_ControlEventHandler : public Pet_ControlEvent_AI {
public:
    enum class ETatics { IDLE, ATTACK, INDUCE, BUFF };
    ETatics m_eTatics = ETatics::IDLE;

    void OnFixedStep() override;

protected:
    const Combatant* FindEnemy() override;  // chooses the tactic, too
    float FollowSpeed() const override;
    float PositionToDistance() const override;

private:
    float GetAttackInterval() const;
    bool IsAttack();  // it has paused long enough
    void Run(ETatics tactic);

    static inline int g_nAttackNumber = 1;  // the next one's, whosever it is
    bool hasTakenPlace = false, m_bMoveTogether = false;
    float m_fAttackIntervalCount = 0;
};
