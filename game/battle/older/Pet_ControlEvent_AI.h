// A companion that its template describes, not a record: for objects that are placed in a scene. It keeps to a strip
// beside its player, and fights whom it finds there. Ice and stuns do not touch it.
#pragma once
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"

class Pet_ControlEvent_AI : public Pet_ControlEvent {
public:
    PetNumbers numbers;  // of the template

    Pet_ControlEvent_AI();
    void OnCreated() override;
    void OnFirstFrame() override;
    void PetTakeDamage(Ref<EnemyControlEvent> enemy, double totalEnemyDamage, const std::string& enemyName = "",
                       const std::string& enemyAnimation = "") override;
    void SetStun(float) override {}

protected:
    void ApplyTeamPosition() override {}  // the template has told all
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
    bool IsInStrip(float x) const;
    const Combatant* FindEnemyToGuardAgainst() const;
    Task PlaySkillEnd();
};

// Steps that follow each other: each asks whether it may act. If so the next one is tried, then it acts; if not, the
// one before it is. Whoever makes them keeps them.
class CustomAI {
public:
    enum class BehaviorState { empty, Idle, Running, Attack, Die, Hit, Pause, Walking, Skill };
    static inline BehaviorState staticState = BehaviorState::empty;  // of the step that was tried last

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
