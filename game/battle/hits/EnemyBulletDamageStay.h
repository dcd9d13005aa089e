// A companion's attack that stays on the field: it strikes each monster in it again and again.
#pragma once
#include "game/core/Game.h"

class EnemyControlEvent;

struct D_TriggerStayData {
    std::string m_AnimationName;  // while the zone plays this
    float StayWaitTime = 0;       // so many seconds lie between two hits on the same monster
};

class EnemyBulletDamageStay : public Component {
public:
    float FianlAttackTime = 0;               // after this it strikes once more, and is over; 0: never
    List<D_TriggerStayData> StayAttackData;  // none: at every step
    bool isFreeze = false, isCanBounce = false;

    void ReStart();
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnTriggerStay(Shape& other) override;

private:
    bool isAttack(Shape& other);
    void PostAttack(EnemyControlEvent& monster);
    std::map<int, double> m_AttackTime;  // by the struck one's node
    float finalattackChechk = 0;         // since the first contact
    bool isTriggerStart = false;
};
