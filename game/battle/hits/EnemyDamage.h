// The box with which a monster strikes: on a child of its body, opened and placed by the figure's `HitBoxTrack`.
#pragma once
#include "game/core/Game.h"

class EnemyControlEvent;

class EnemyDamage : public Component {
public:
    static inline float timer = 0;  // seconds that a long skill has gone on: from 2.5 on it throws players down
    Ref<EnemyControlEvent> enemy;   // whose box it is; found above if nobody sets it

    void OnFirstFrame() override;
    void OnTriggerEnter(Shape& other) override;
};

// The same for monsters that also hurt who stays inside: once in 60 steps.
class EnemyDamageStaying : public EnemyDamage {
public:
    void OnTriggerStay(Shape& other) override;
    void OnTriggerExit(Shape& other) override;

private:
    std::map<const Shape*, int> inside;  // for so many steps
};
