// Kutum whirls on the spot for three seconds: players whom he hits near the end are thrown down.
#include "engine/core/Time.h"
#include "game/battle/bosses/EnemyControlEvent_StageBoss.h"
#include "game/battle/hits/EnemyDamage.h"

class Kutum : public EnemyControlEvent_StageBoss {
    Task UseSkill(Ref<Node> target, int skill) override {
        struct Clock {  // his hits read it. The destructor also sets it back when he dies during the skill
            Clock() { EnemyDamage::timer = 0; }
            ~Clock() { EnemyDamage::timer = 0; }
        } clock;
        TaskHandle whirl = StartTask(EnemyControlEvent_StageBoss::UseSkill(target, skill));
        while (whirl.Running()) {
            EnemyDamage::timer += Time::delta;
            co_await NextFrame();
        }
    }
};
FIELDS(Kutum, EnemyControlEvent_StageBoss)
