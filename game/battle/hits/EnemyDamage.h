// The box with which a monster strikes: on a child of its body, opened and placed by the figure's `HitBoxTrack`.
#pragma once
#include "game/core/Game.h"

class EnemyControlEvent;

class EnemyDamage : public Component {
public:
    static inline float timer = 0;  // seconds that a long skill has lasted: from 2.5 on its hits throw players down
    Ref<EnemyControlEvent> enemy;   // the monster that strikes; if not set, it is found among the parents

    void OnFirstFrame() override;
    void OnTriggerEnter(Shape& other) override;
};

// Like `EnemyDamage`, but it also hits everybody who stays inside the box, once in every 60 fixed steps.
class EnemyDamageStaying : public EnemyDamage {
public:
    void OnTriggerStay(Shape& other) override;
    void OnTriggerExit(Shape& other) override;

private:
    std::map<const Shape*, int> inside;  // for how many steps each shape has been inside
};
