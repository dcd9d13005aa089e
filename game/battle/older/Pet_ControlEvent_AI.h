// A companion whose stats come from its template, not from a record: for objects that are placed in a scene. It stays
// in a strip beside its player and fights the monsters there. It cannot be frozen or stunned.
#pragma once
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"

class Pet_ControlEvent_AI : public Pet_ControlEvent {
public:
    PetNumbers numbers;  // set by the .ui template

    Pet_ControlEvent_AI();
    void OnCreated() override;
    void OnFirstFrame() override;
    void PetTakeDamage(Ref<EnemyControlEvent> enemy, double totalEnemyDamage, const std::string& enemyName = "",
                       const std::string& enemyAnimation = "") override;
    void SetStun(float) override {}

protected:
    void ApplyTeamPosition() override {}  // does nothing: the template has set the position
    bool ShowsQuestionMark() const override { return true; }
    float PositionToDistance() const override;
    float FollowSpeed() const override;
    bool RoamsNearPlayer() const override { return true; }
    const Combatant* Target() const override;
    const Combatant* FindEnemy() override;
    void ChaseEnemy(const Combatant& target) override;
    void Begin(PetBehaviourEvent behaviour, const std::string& motion) override;
    void FinishAction() override;
    void Shoot(const std::string& motion, Ref<Node> whom, int shot, float skillX) override;

private:
    bool IsInWalkingRange(float x) const;
    const Combatant* FindEnemyToGuardAgainst() const;
    Task PlaySkillEnd();
};

// A chain of steps. A step that may act starts the next one, then acts. One that may not starts the step before it,
// whose action runs instead. The caller keeps the steps alive.
class CustomAI {
public:
    enum class BehaviorState { empty, Idle, Running, Attack, Die, Hit, Pause, Walking, Skill };
    static inline BehaviorState staticState = BehaviorState::empty;  // state of the step that was tried last

    CustomAI() = default;
    CustomAI(std::function<bool()> func, BehaviorState behaviorState, CustomAI* node, std::function<void()> action);
    void Start();

private:
    static Task Run(CustomAI* step, int back);
    std::function<bool()> may;
    std::function<void()> act;
    CustomAI *before = nullptr, *next = nullptr;
    BehaviorState state = BehaviorState::empty;
};
