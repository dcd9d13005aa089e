// A companion's attack that stays on the field: it strikes each monster in it again and again.
#pragma once
#include "game/core/Game.h"

class EnemyControlEvent;

struct D_TriggerStayData {
    std::string m_AnimationName;  // these values hold while the attack's figure plays this motion
    float StayWaitTime = 0;       // seconds between two hits on the same monster
};

class EnemyBulletDamageStay : public Component {
public:
    float FianlAttackTime = 0;  // seconds from the first contact to the last hit; 0: it never ends by itself
    List<D_TriggerStayData> StayAttackData;  // if empty, it strikes in every fixed step
    bool isFreeze = false, isCanBounce = false;

    void ReStart();
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnTriggerStay(Shape& other) override;

private:
    bool isAttack(Shape& other);
    void PostAttack(EnemyControlEvent& monster);
    std::map<int, double> m_AttackTime;  // time of the last hit, by the id of the monster's node
    float finalattackChechk = 0;         // seconds since the first contact
    bool isTriggerStart = false;
};
